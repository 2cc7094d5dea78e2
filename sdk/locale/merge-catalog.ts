import { type CatalogSurface, LIFECYCLE_KEY_ALIASES } from "./catalog-files";

/** Texts by key, nested as the screens need them. */
export type Catalog = { [key: string]: string | Catalog };

type Value = Catalog[string] | undefined;

const isCatalog = (value: unknown): value is Catalog =>
  typeof value === "object" && value !== null && !Array.isArray(value);

export function assertLocaleFileObject(value: unknown, fileName: string): Catalog {
  if (isCatalog(value)) return value;
  throw new Error(`Expected locale file "${fileName}" to export a JSON object.`);
}

/**
 * Lays a catalog over another: trees join, any other value of the upper one replaces what lies below. Neither is changed,
 * and the result shares what did not have to be joined: a copy of all texts would hold up every start.
 */
function overlay(below: Catalog, above: Catalog): Catalog {
  const merged = { ...below };
  for (const [key, value] of Object.entries(above)) {
    const existing = Object.hasOwn(merged, key) ? merged[key] : undefined;
    merged[key] = isCatalog(value) && isCatalog(existing) ? overlay(existing, value) : value;
  }
  return merged;
}

function readPath(catalog: Catalog, path: string): Value {
  let value: Value = catalog;
  for (const key of path.split(".")) {
    if (!isCatalog(value) || !Object.hasOwn(value, key)) return undefined;
    value = value[key];
  }
  return value;
}

function withPath(catalog: Value, [key, ...rest]: string[], value: string | Catalog): Catalog {
  const level = isCatalog(catalog) ? catalog : {};
  if (key === undefined) return level;
  return { ...level, [key]: rest.length > 0 ? withPath(level[key], rest, value) : value };
}

/** The texts of one program from its files, which come in the order of `LOCALE_NAMESPACES_BY_SURFACE`. */
export function mergeLocaleNamespaces(surface: CatalogSurface, files: readonly Catalog[]): Catalog {
  let merged = files.reduce(overlay, {});
  const aliases: Partial<Record<CatalogSurface, readonly (readonly [string, string])[]>> = LIFECYCLE_KEY_ALIASES;
  if (!isCatalog(merged.orderLifecycle)) return merged;
  for (const [target, source] of aliases[surface] ?? []) {
    const texts = readPath(merged, source);
    if (texts === undefined) throw new Error(`Missing shared lifecycle locale path "${source}".`);
    const existing = readPath(merged, target);
    const joined = isCatalog(existing) && isCatalog(texts) ? overlay(existing, texts) : texts;
    merged = withPath(merged, target.split("."), joined);
  }
  return merged;
}
