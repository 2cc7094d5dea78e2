/*
 * Compares lots field by field and collects what they share in one lot message. The table pairs an
 * equality test with a copy step for each field: `commonLotValues` copies the fields in which all
 * lots agree, and `lotDifferences` applies the same tests to a lot and that common lot. The common
 * lot starts empty, so a test has to treat a missing value like the default. The noun for the lots
 * is chosen separately, from their kinds and pickup addresses.
 */
import { clone, create, equals } from "@bufbuild/protobuf";
import {
  type TenderLot,
  TenderLotKind,
  TenderLotSchema,
  TenderOccurrenceEstimateSchema,
  type TenderSchedule,
  TenderScheduleSchema,
  TenderStopRole,
  TenderStopSchema,
} from "#sdk/gen/orders/v1/tender_pb";
import { isSameDate } from "./calendar-date";

/**
 * `commonLotValues` calls `copy` only after `isEqual` held for all lots, so the value of the first
 * lot can speak for the rest.
 */
type LotField = {
  isEqual: (a: TenderLot, b: TenderLot) => boolean;
  /** Puts the value of a lot into another one. */
  copy: (from: TenderLot, to: TenderLot) => void;
};

const firstPickup = ({ stops }: TenderLot) => stops.find(({ role }) => role === TenderStopRole.PICKUP);

/**
 * Creates the schedule on first use, so that several copied fields end up in the same one. It
 * changes the lot it is given and is therefore meant for the target of a copy.
 */
function scheduleOf(lot: TenderLot): TenderSchedule {
  lot.schedule ??= create(TenderScheduleSchema);
  return lot.schedule;
}

/**
 * Compares with `===`, so it suits plain values; lists and messages would be compared by reference
 * and need their own entry.
 */
const plain = <Name extends keyof TenderLot>(name: Name): LotField => ({
  isEqual: (a, b) => a[name] === b[name],
  copy: (from, to) => {
    to[name] = from[name];
  },
});

const scheduled = <Name extends "vehiclesPerOccurrence" | "hoursPerOccurrence">(name: Name): LotField => ({
  // A lot without a schedule counts as 0 here and equals one whose schedule says 0.
  isEqual: (a, b) => (a.schedule?.[name] ?? 0) === (b.schedule?.[name] ?? 0),
  copy: (from, to) => {
    scheduleOf(to)[name] = from.schedule?.[name] ?? 0;
  },
});

const scheduleDate = (name: "startsOn" | "endsOn"): LotField => ({
  isEqual: (a, b) => isSameDate(a.schedule?.[name], b.schedule?.[name]),
  copy: (from, to) => {
    const date = from.schedule?.[name];
    if (date) scheduleOf(to)[name] = date;
  },
});

const estimate = (min: "kmMin" | "stopsMin", max: "kmMax" | "stopsMax"): LotField => ({
  isEqual: (a, b) => {
    const [one, other] = [a.schedule?.occurrenceEstimate, b.schedule?.occurrenceEstimate];
    return (one?.[min] ?? 0) === (other?.[min] ?? 0) && (one?.[max] ?? 0) === (other?.[max] ?? 0);
  },
  copy: (from, to) => {
    const { occurrenceEstimate: known } = from.schedule ?? {};
    if (!known) return;
    const schedule = scheduleOf(to);
    // The ranges for kilometres and stops share one estimate message. Creating it only when it is
    // missing keeps the pair that was copied before.
    schedule.occurrenceEstimate ??= create(TenderOccurrenceEstimateSchema);
    schedule.occurrenceEstimate[min] = known[min];
    schedule.occurrenceEstimate[max] = known[max];
  },
});

/** What a lot says about its work. Lots are compared by it, and what they share is said once. */
export const TENDER_LOT_FIELDS = {
  startsOn: scheduleDate("startsOn"),
  endsOn: scheduleDate("endsOn"),
  scheduleShape: {
    isEqual: (a, b) => {
      // Puts the shape alone into an otherwise empty schedule, so that the message comparison
      // ignores dates and counts.
      const onlyShape = (lot: TenderLot) => create(TenderScheduleSchema, { shape: lot.schedule?.shape });
      return equals(TenderScheduleSchema, onlyShape(a), onlyShape(b));
    },
    copy: (from, to) => {
      if (from.schedule?.shape.case) scheduleOf(to).shape = from.schedule.shape;
    },
  },
  vehiclesPerOccurrence: scheduled("vehiclesPerOccurrence"),
  hoursPerOccurrence: scheduled("hoursPerOccurrence"),
  kmPerDay: estimate("kmMin", "kmMax"),
  stopsPerDay: estimate("stopsMin", "stopsMax"),
  pickupWindow: {
    isEqual: (a, b) => {
      // Only the first pickup matters, and a lot without one counts as having the window 0 to 0.
      const [one, other] = [firstPickup(a), firstPickup(b)];
      return (one?.fromMinute ?? 0) === (other?.fromMinute ?? 0) && (one?.toMinute ?? 0) === (other?.toMinute ?? 0);
    },
    copy: (from, to) => {
      const { fromMinute, toMinute } = firstPickup(from) ?? {};
      // Replaces the stops by a single pickup that carries just the time window; the common lot
      // therefore has no address.
      to.stops = [create(TenderStopSchema, { role: TenderStopRole.PICKUP, fromMinute, toMinute })];
    },
  },
  vehicleTypeId: plain("vehicleTypeId"),
  requiredEquipmentIds: {
    // The lists are copied first because `sort` works in place. Order makes no difference, but
    // duplicates do: an id listed twice is not equal to the same id listed once.
    isEqual: (a, b) => [...a.requiredEquipmentIds].sort().join("\n") === [...b.requiredEquipmentIds].sort().join("\n"),
    copy: (from, to) => {
      to.requiredEquipmentIds = from.requiredEquipmentIds;
    },
  },
  goods: {
    isEqual: (a, b) => {
      const onlyGoods = ({ goods }: TenderLot) => create(TenderLotSchema, { goods });
      return equals(TenderLotSchema, onlyGoods(a), onlyGoods(b));
    },
    copy: (from, to) => {
      if (from.goods) to.goods = from.goods;
    },
  },
  requirements: plain("requirements"),
  priceUnit: plain("priceUnit"),
  toll: plain("toll"),
  fuel: plain("fuel"),
  sellPriceCents: plain("sellPriceCents"),
  targetPriceCents: plain("targetPriceCents"),
} satisfies Record<string, LotField>;

export type TenderLotField = keyof typeof TENDER_LOT_FIELDS;

const fieldNames = Object.keys(TENDER_LOT_FIELDS) as TenderLotField[];

/** What all lots of a tender have in common. A single transport speaks for itself. */
export function commonLotValues(lots: readonly TenderLot[]): TenderLot {
  const [first] = lots;
  if (!first) return create(TenderLotSchema);
  // A single transport keeps everything, its stops included. A single recurring lot goes through
  // the table below and keeps only the fields listed there.
  if (lots.length === 1 && first.kind === TenderLotKind.ONE_OFF) return clone(TenderLotSchema, first);
  // Dates, goods and equipment lists are taken over by reference, unlike in the clone above, so a
  // change to them in the result would also change the first lot.
  const common = create(TenderLotSchema);
  for (const name of fieldNames) {
    const field: LotField = TENDER_LOT_FIELDS[name];
    if (lots.every((lot) => field.isEqual(first, lot))) field.copy(first, common);
  }
  return common;
}

/** The fields in which a lot is not like the others. */
export const lotDifferences = (lot: TenderLot, common: TenderLot): Set<TenderLotField> =>
  new Set(fieldNames.filter((name) => !TENDER_LOT_FIELDS[name].isEqual(lot, common)));

export type TenderLotNoun = "sites" | "tours" | "transports" | "lots";

/** What a tender's lots are called: single transports, tours, or places that are served each on its own. */
export function tenderLotNoun(lots: readonly TenderLot[]): TenderLotNoun {
  // `every` is true for an empty list, so without this line a tender with no lots would be said to
  // have transports.
  if (lots.length === 0) return "lots";
  if (lots.every(({ kind }) => kind === TenderLotKind.ONE_OFF)) return "transports";
  if (!lots.every(({ kind }) => kind === TenderLotKind.RECURRING)) return "lots";
  const pickups = lots
    .map((lot) => firstPickup(lot)?.place)
    .map((place) => (place?.case === "address" ? place.value.address : ""));
  // Lots at A and B are sites; two lots at A are tours. One lot whose first pickup has no address
  // is enough to make all of them tours.
  const areOwnSites = lots.length > 1 && !pickups.includes("") && new Set(pickups).size === lots.length;
  return areOwnSites ? "sites" : "tours";
}
