import {
  assertLocaleFileObject,
  type Catalog,
  type CatalogSurface,
  LOCALE_NAMESPACES_BY_SURFACE,
  type Locale,
  mergeLocaleNamespaces,
} from "#sdk/locale";

const localeFiles = Object.fromEntries(
  Object.entries(import.meta.glob("#locales/**/*.json", { import: "default" })).map(([path, load]) => [
    path.replace(/^.*\/locales\//, ""),
    load,
  ]),
);

async function loadLocaleFile(locale: Locale, name: string): Promise<Catalog> {
  // Some files speak English in every language but German, and are there only once.
  const load = localeFiles[`${locale}/${name}.json`] ?? localeFiles[`en/${name}.json`];
  return assertLocaleFileObject(await load?.(), name);
}

/** All texts of a program in one language. */
export async function loadSurfaceCatalog(surface: CatalogSurface, locale: Locale): Promise<Catalog> {
  const names = LOCALE_NAMESPACES_BY_SURFACE[surface];
  return mergeLocaleNamespaces(surface, await Promise.all(names.map((name) => loadLocaleFile(locale, name))));
}

/** Whether a value holds nothing but texts, nested as deep as it likes. */
export function isMessageCatalog(value: unknown): value is Catalog {
  if (typeof value !== "object" || value === null || Array.isArray(value)) return false;
  return Object.values(value).every((entry) => typeof entry === "string" || isMessageCatalog(entry));
}
