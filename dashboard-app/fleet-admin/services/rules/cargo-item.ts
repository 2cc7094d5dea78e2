/*
 * Turns goods as typed into a form into stored items, which count in whole millimetres and grams,
 * and puts them into the fleet's catalogue. A form should first pass cargoItemProblems, because
 * toNamedItem reports no errors itself. The catalogue functions leave the catalogue they are given
 * untouched and return a new one with all its other fields.
 */
import { create } from "@bufbuild/protobuf";
import { laidOver } from "#app/runtime/records";
import { type FleetItemCatalog, type FleetNamedItem, FleetNamedItemSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";

/** Goods that a fleet transports often. Measures are texts with a decimal point. */
export type CargoItem = {
  id: string;
  name: string;
  /** Offered when an order is entered. */
  enabled: boolean;
  lengthCm: string;
  widthCm: string;
  heightCm: string;
  unitWeightKg: string;
  fragile: boolean;
  keepUpright: boolean;
  noStacking: boolean;
};

export const CARGO_MEASURES = ["lengthCm", "widthCm", "heightCm", "unitWeightKg"] as const;
export type CargoMeasure = (typeof CARGO_MEASURES)[number];

/** Centimetres are kept in millimetres, kilograms in grams. */
const DECIMALS: Record<CargoMeasure, number> = { lengthCm: 1, widthCm: 1, heightCm: 1, unitWeightKg: 3 };
const MAX_UNITS = 2_000_000_000;

/**
 * Gives the measure in whole stored units, or null when the text is no plain number, has too many
 * decimals, is zero or exceeds MAX_UNITS. Signs, spaces and a decimal comma are refused too.
 */
function readMeasure(measure: CargoMeasure, text: string): number | null {
  const [, whole, rest = ""] = /^(\d+)(?:\.(\d+))?$/.exec(text) ?? [];
  const decimals = DECIMALS[measure];
  if (whole === undefined || rest.length > decimals) return null;
  // The fraction is padded and added as an integer, so no decimal rounding creeps in: 12.5
  // kilograms give 12 * 1000 + 500 = 12500 grams, and 120.5 centimetres give 120 * 10 + 5 = 1205
  // millimetres.
  const units = Number(whole) * 10 ** decimals + Number(rest.padEnd(decimals, "0"));
  return units > 0 && units <= MAX_UNITS ? units : null;
}

export const newCargoItem = (id: string = crypto.randomUUID()): CargoItem => ({
  id,
  name: "",
  enabled: true,
  lengthCm: "",
  widthCm: "",
  heightCm: "",
  unitWeightKg: "",
  fragile: false,
  keepUpright: false,
  noStacking: false,
});

/**
 * Names the fields to correct, the name first and then the measures in their fixed order. A name
 * made of spaces counts as missing, and an empty result means that the item can be stored.
 */
export const cargoItemProblems = (item: CargoItem): ("name" | CargoMeasure)[] => [
  ...(item.name.trim() ? [] : (["name"] as const)),
  ...CARGO_MEASURES.filter((measure) => readMeasure(measure, item[measure]) === null),
];

/**
 * Expects an item without problems: a measure that cannot be read becomes 0 here.
 */
export function toNamedItem({ name, ...item }: CargoItem): FleetNamedItem {
  const units = (measure: CargoMeasure) => readMeasure(measure, item[measure]) ?? 0;
  return create(FleetNamedItemSchema, {
    id: item.id,
    name: name.trim(),
    enabled: item.enabled,
    dimensions: { lengthMm: units("lengthCm"), widthMm: units("widthCm"), heightMm: units("heightCm") },
    unitWeightGrams: BigInt(units("unitWeightKg")),
    fragile: item.fragile,
    keepUpright: item.keepUpright,
    noStacking: item.noStacking,
  });
}

/** The catalogue with an item in its place, or at the end when it is new there. */
export function withNamedItem(catalog: FleetItemCatalog, item: FleetNamedItem): FleetItemCatalog {
  const isKnown = catalog.namedItems.some(({ id }) => id === item.id);
  const namedItems = isKnown
    ? catalog.namedItems.map((known) => (known.id === item.id ? item : known))
    : [...catalog.namedItems, item];
  return { ...catalog, namedItems };
}

/** The catalogue with what was changed of an item since its form was opened. */
export function withChangedItem(catalog: FleetItemCatalog, before: CargoItem, item: CargoItem): FleetItemCatalog {
  const typed = toNamedItem(item);
  // An item that the catalogue no longer holds is added whole, as there is nothing to merge it
  // with. Otherwise all three versions are compared in stored units, so 12.5 and 12.50 kilograms
  // are the same value.
  const known = catalog.namedItems.find(({ id }) => id === item.id);
  return withNamedItem(catalog, known ? laidOver(toNamedItem(before), typed, known) : typed);
}

/**
 * An id that is not in the catalogue leaves its items as they are.
 */
export const withoutNamedItem = (catalog: FleetItemCatalog, itemId: string): FleetItemCatalog => ({
  ...catalog,
  namedItems: catalog.namedItems.filter(({ id }) => id !== itemId),
});
