import {
  assertLocaleFileObject,
  type Catalog,
  type CatalogSurface,
  LOCALE_NAMESPACES_BY_SURFACE,
  type Locale,
  mergeLocaleNamespaces,
} from "#sdk/locale";

/** All files of a language come together: they are read at every start, and a request for each would take longer. */
const languages = import.meta.glob<Record<string, unknown>>("#locales/*/index.ts", { import: "default" });

/** All texts of a program in one language. */
export async function loadSurfaceCatalog(surface: CatalogSurface, locale: Locale): Promise<Catalog> {
  const load = Object.entries(languages).find(([path]) => path.endsWith(`/${locale}/index.ts`))?.[1];
  if (!load) throw new Error(`There are no texts for the locale "${locale}"`);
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
