import type { ListedVehicle } from "../data/read-fleet-setup-list";

type Named = { id: string; name: string };

/** The catalogue of makers and models. */
export type VehicleCatalog = {
  searchBrands: (search: string) => Promise<readonly Named[]>;
  searchModels: (brandId: string, search: string) => Promise<readonly Named[]>;
};

/** What a row means in the catalogue. */
export type BrandModel = { brandId: string; modelId: string; label: string };
export type BrandModels = ReadonlyMap<string, BrandModel | null>;

type Model = Pick<ListedVehicle, "brand" | "model">;

export const brandModelKey = ({ brand, model }: Model): string | null => (brand && model ? `${brand}\0${model}` : null);

/** "Mercedes-Benz" and "mercedes benz" are the same name. */
const plain = (name: string) =>
  name
    .toLowerCase()
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "")
    .replace(/[^a-z0-9]/g, "");

/** The entry that a text names: the same name, else the longest that one of the two begins with. */
export function matchName<Entry extends Named>(entries: readonly Entry[], text: string): Entry | undefined {
  const wanted = plain(text);
  if (!wanted) return undefined;
  const known = entries.map((entry) => ({ entry, name: plain(entry.name) }));
  const same = known.find(({ name }) => name === wanted);
  if (same) return same.entry;
  const near = known.filter(({ name }) => name && (wanted.startsWith(name) || name.startsWith(wanted)));
  return near.reduce<(typeof near)[number] | undefined>(
    (best, next) => (best && best.name.length >= next.name.length ? best : next),
    undefined,
  )?.entry;
}

/** Looks up what the rows call their vehicles, each name once and one after the other. */
export async function resolveBrandModels(rows: readonly Model[], catalog: VehicleCatalog): Promise<BrandModels> {
  const found = new Map<string, BrandModel | null>();
  for (const row of rows) {
    const key = brandModelKey(row);
    if (!key || found.has(key)) continue;
    found.set(key, await lookUp(row.brand ?? "", row.model ?? "", catalog));
  }
  return found;
}

async function lookUp(brandText: string, modelText: string, catalog: VehicleCatalog): Promise<BrandModel | null> {
  const brands = await catalog.searchBrands(brandText);
  const [only, ...others] = brands;
  // "VW" finds Volkswagen alone. A hit that merely contains the text somewhere proves nothing.
  const isShortName = only && others.length === 0 && !plain(only.name).includes(plain(brandText));
  const brand = matchName(brands, brandText) ?? (isShortName ? only : undefined);
  if (!brand) return null;
  const [firstWord = ""] = modelText.trim().split(/\s+/);
  const model = matchName(await catalog.searchModels(brand.id, firstWord), modelText);
  return model ? { brandId: brand.id, modelId: model.id, label: `${brand.name} ${model.name}` } : null;
}
