/*
 * Builds the shipment details of a seeded order from a table of German goods. `shipmentOf` draws
 * neighbouring lines of one kind with random counts, `loadOnto` trims them to what the vehicle's
 * hold takes, and the rest becomes order lines with totals. Every random value comes from the
 * generator passed in, so adding or reordering a draw changes all that is drawn from it
 * afterwards.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { ItemSizePreset } from "#sdk/gen/common/v1/types_pb";
import { ItemIdentifierKind, type ShipmentDetailsSchema } from "#sdk/gen/orders/v1/order_pb";
import { CargoProfileSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { recommendVehicle } from "../vehicles/vehicle-fit";
import type { Random } from "./random";
import { CARGO_HOLDS } from "./vehicle-types";

export type GoodsKind =
  | "electrical"
  | "wood"
  | "medical"
  | "furniture"
  | "tiles"
  | "food"
  | "paper"
  | "garden"
  | "metal"
  | "textiles"
  | "kitchen"
  | "household";

/**
 * The weight is per piece, and `most` is the highest count that can be drawn. A weight times 1000
 * has to be a whole number, because `BigInt` throws on a fraction.
 */
type Line = [description: string, preset: ItemSizePreset, weightKg: number, most: number];

const { SMALL_ITEM, LARGE_ITEM, BULKY_ITEM, EXTRA_LARGE_ITEM, EURO_PALLET } = ItemSizePreset;

const GOODS: Record<GoodsKind, Line[]> = {
  electrical: [
    ["Kabeltrommel NYM-J 3x1,5", LARGE_ITEM, 28, 6],
    ["Schaltschrank", BULKY_ITEM, 64, 2],
    ["Leuchten, palettiert", EURO_PALLET, 180, 3],
  ],
  wood: [
    ["Eichendielen, gebündelt", EXTRA_LARGE_ITEM, 95, 4],
    ["Spanplatten auf Palette", EURO_PALLET, 620, 3],
    ["Türblätter", BULKY_ITEM, 31, 8],
  ],
  medical: [
    ["Verbandmaterial", SMALL_ITEM, 6, 12],
    ["Pflegebett", EXTRA_LARGE_ITEM, 118, 2],
    ["Rollstühle", BULKY_ITEM, 19, 4],
  ],
  furniture: [
    ["Schreibtisch, zerlegt", BULKY_ITEM, 42, 6],
    ["Bürostühle", LARGE_ITEM, 17, 10],
    ["Regalsystem auf Palette", EURO_PALLET, 310, 2],
  ],
  tiles: [
    ["Bodenfliesen 60x60", EURO_PALLET, 780, 3],
    ["Wandfarbe 12,5 l", SMALL_ITEM, 17, 16],
    ["Waschtisch", LARGE_ITEM, 24, 3],
  ],
  food: [
    ["Kaffee in Säcken", LARGE_ITEM, 60, 8],
    ["Wein, 6er-Kartons", SMALL_ITEM, 9, 40],
    ["Backwaren, gekühlt", EURO_PALLET, 140, 2],
  ],
  paper: [
    ["Druckbogen auf Palette", EURO_PALLET, 540, 4],
    ["Broschüren", SMALL_ITEM, 14, 20],
    ["Versandkartons, gebündelt", LARGE_ITEM, 12, 15],
  ],
  garden: [
    ["Rollrasen auf Palette", EURO_PALLET, 700, 2],
    ["Heckenpflanzen", LARGE_ITEM, 15, 24],
    ["Gartenbank", BULKY_ITEM, 38, 3],
  ],
  metal: [
    ["Stahlträger 3 m", EXTRA_LARGE_ITEM, 110, 4],
    ["Motorenteile in Gitterbox", EURO_PALLET, 430, 2],
    ["Fräswerkzeuge", SMALL_ITEM, 11, 6],
  ],
  textiles: [
    ["Stoffballen", LARGE_ITEM, 22, 12],
    ["Arbeitskleidung", SMALL_ITEM, 8, 18],
    ["Lederhäute auf Palette", EURO_PALLET, 260, 1],
  ],
  kitchen: [
    ["Küchenfronten", BULKY_ITEM, 36, 8],
    ["Arbeitsplatte 2,4 m", EXTRA_LARGE_ITEM, 58, 2],
    ["Einbaugeräte auf Palette", EURO_PALLET, 240, 2],
  ],
  household: [
    ["Umzugskartons", LARGE_ITEM, 16, 18],
    ["Waschmaschine", BULKY_ITEM, 71, 1],
    ["Sofa", EXTRA_LARGE_ITEM, 64, 1],
  ],
};

type Load = { line: Line; count: number; barcode: string };

/** As much of the goods as the vehicle takes, in their order. */
function loadOnto(vehicleTypeId: string, wanted: readonly Load[]): Load[] {
  // With the list narrowed to one vehicle type, the recommendation becomes a yes-or-no question:
  // an empty `vehicleTypeId` means the loads do not fit.
  const hold = CARGO_HOLDS.filter((known) => known.vehicleTypeId === vehicleTypeId);
  const fits = (loads: readonly Load[]) => {
    const items = loads.map(({ line: [, sizePreset, weightKg], count }) => ({
      sizePreset,
      quantity: count,
      unitWeightGrams: BigInt(weightKg * 1000),
    }));
    return recommendVehicle(hold, create(CargoProfileSchema, { items })).vehicleTypeId !== "";
  };
  const loaded: Load[] = [];
  // Each load is tried together with everything already kept, one piece fewer at a time. A load
  // that drops to zero is left out, but the ones after it still get their turn, so three pallets
  // that do not fit do not block the boxes behind them.
  for (const load of wanted) {
    let { count } = load;
    while (count > 0 && !fits([...loaded, { ...load, count }])) count -= 1;
    if (count > 0) loaded.push({ ...load, count });
  }
  return loaded;
}

/** One to three lines of goods that go into the vehicle, as they stand on a delivery note. */
export function shipmentOf(
  orderId: string,
  { goods, vehicleTypeId, reference = "" }: { goods: GoodsKind; vehicleTypeId: string; reference?: string },
  random: Random,
): MessageInitShape<typeof ShipmentDetailsSchema> {
  const choice = GOODS[goods];
  const first = random.int(0, choice.length - 1);
  // The lines are taken in a row from `first` and wrap around: start 2 with three lines gives 2,
  // 0, 1. As the length never exceeds the table's, no line comes twice.
  const wanted = Array.from({ length: random.int(1, choice.length) }, (_, index) => {
    const line = choice[(first + index) % choice.length] as Line;
    const count = random.int(1, line[3]);
    // The code is 13 characters long: 40, then the number padded to 11 digits, so 57 gives
    // 4000000000057.
    return { line, count, barcode: `40${String(random.int(0, 9_999_999_999)).padStart(11, "0")}` };
  });
  const loaded = loadOnto(vehicleTypeId, wanted);
  // A small van leaves the pallet behind and takes a piece of something else.
  const onePiece = () => choice.map((line) => ({ line, count: 1, barcode: wanted[0]?.barcode ?? "" }));
  // The fallback tries one piece of each line in table order and keeps the first result. The
  // pieces share one barcode, which is why no more than one may stay. If even a single piece does
  // not fit, the shipment has no lines and its totals are zero.
  const loads = loaded.length > 0 ? loaded : loadOnto(vehicleTypeId, onePiece()).slice(0, 1);
  const lines = loads.map(({ line: [description, sizePreset, weightKg], count, barcode }, index) => ({
    lineId: `${orderId}-line-${index + 1}`,
    description,
    marksOrBarcode: barcode,
    quantity: String(count),
    unit: "Stück",
    unitCode: "C62",
    quantityMilli: BigInt(count * 1000),
    sizePreset,
    unitWeightGrams: BigInt(weightKg * 1000),
    grossWeightKg: String(weightKg * count),
    identifiers: [{ kind: ItemIdentifierKind.BARCODE, value: barcode }],
  }));
  // Counts and weights are text in the lines and are turned back into numbers here. Three drums of
  // 28 kg and two cabinets of 64 kg give 5 packages and "212".
  const sum = (values: string[]) => values.reduce((total, value) => total + Number(value), 0);
  return {
    referenceNumber: reference,
    cargoDescription: lines.map(({ description }) => description).join(", "),
    packageCount: sum(lines.map(({ quantity }) => quantity)),
    grossWeightKg: String(sum(lines.map(({ grossWeightKg }) => grossWeightKg))),
    lines,
  };
}
