import {
  assertLocaleFileObject,
  type Catalog,
  type CatalogSurface,
  DEFAULT_LOCALE,
  LOCALE_NAMESPACES_BY_SURFACE,
  type Locale,
  mergeLocaleNamespaces,
} from "#sdk/locale";

/** All files of a language come together: they are read at every start, and a request for each would take longer. */
const languages = import.meta.glob<Record<string, unknown>>("#locales/*/index.ts", { import: "default" });

const filesOf = (locale: Locale) =>
  Object.entries(languages).find(([path]) => path.endsWith(`/${locale}/index.ts`))?.[1];

/** All texts of a program in one language; the English ones where a language has none of its own yet. */
export async function loadSurfaceCatalog(surface: CatalogSurface, locale: Locale): Promise<Catalog> {
  const load = filesOf(locale) ?? filesOf(DEFAULT_LOCALE);
  if (!load) throw new Error("There are no texts");
  const files = await load();
  const catalogs = LOCALE_NAMESPACES_BY_SURFACE[surface].map((name) => {
    // A language may take a file from the English texts as it is.
    return assertLocaleFileObject(files[`./${name}.json`] ?? files[`../en/${name}.json`], name);
  });
  return mergeLocaleNamespaces(surface, catalogs);
}

const knownCatalogs = new WeakSet<object>();

/** Whether a value holds nothing but texts, nested as deep as it likes. */
export function isMessageCatalog(value: unknown): value is Catalog {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return false;
  if (knownCatalogs.has(value)) return true;
  const isCatalog = Object.values(value).every((entry) => typeof entry === "string" || isMessageCatalog(entry));
  if (isCatalog) knownCatalogs.add(value);
  return isCatalog;
}
