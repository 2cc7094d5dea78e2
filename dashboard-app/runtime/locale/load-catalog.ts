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
/** What the screens of this program say beyond the catalogs. */
const screenTexts = import.meta.glob<unknown>("#locales/screens.*.json", { import: "default" });

/** The texts at `nameOf(locale)`; the English ones where a language has none of its own yet. */
function load<T>(files: Record<string, () => Promise<T>>, locale: Locale, nameOf: (locale: Locale) => string) {
  const find = (name: string) => Object.entries(files).find(([path]) => path.endsWith(name))?.[1];
  const file = find(nameOf(locale)) ?? find(nameOf(DEFAULT_LOCALE));
  if (!file) throw new Error("There are no texts");
  return file();
}

/** All texts of a program in one language. */
export async function loadSurfaceCatalog(surface: CatalogSurface, locale: Locale): Promise<Catalog> {
  const nameOfScreens = (name: Locale) => `/screens.${name}.json`;
  const [files, ...ofScreens] = await Promise.all([
    load(languages, locale, (name) => `/${name}/index.ts`),
    // A language that lacks some of them shows the English ones there.
    load(screenTexts, DEFAULT_LOCALE, nameOfScreens),
    load(screenTexts, locale, nameOfScreens),
  ]);
  const catalogs = LOCALE_NAMESPACES_BY_SURFACE[surface].map((name) => {
    // A language may take a file from the English texts as it is.
    return assertLocaleFileObject(files[`./${name}.json`] ?? files[`../en/${name}.json`], name);
  });
  const screens = ofScreens.map((texts) => assertLocaleFileObject(texts, "screens"));
  return mergeLocaleNamespaces(surface, [...catalogs, ...screens]);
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
