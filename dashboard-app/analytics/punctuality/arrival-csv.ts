/*
 * Turns arrival records into CSV text with one row per arrival. A single table of columns defines
 * the keys, their order and how each cell is read, and both the header and the rows are generated
 * from it. Time zone and translated labels come from the caller, so nothing here depends on React.
 */
import { formatOrderReference, punctualityOfArrival } from "#app/orders";
import { type CsvCell, toCsv } from "#app/runtime";
import type { WaypointArrivalRecord } from "#sdk/gen/orders/v1/order_pb";
import { csvDateTime } from "./csv-date-time";

type Row = { arrival: WaypointArrivalRecord; timezone: string; labels: ArrivalCsvLabels };

/**
 * The order of the entries is the order of the columns in the file. A new entry widens
 * ArrivalCsvColumn, so its key is also passed to the label function and needs a translation there.
 */
const COLUMNS = {
  order: ({ arrival }) => formatOrderReference(arrival.orderId),
  orderId: ({ arrival }) => arrival.orderId,
  internalReference: ({ arrival }) => arrival.internalReference,
  customerReference: ({ arrival }) => arrival.customerReference,
  customer: ({ arrival, labels }) => arrival.customerName || labels.noCustomer,
  stop: ({ arrival, labels }) => labels.stop(arrival),
  address: ({ arrival }) => arrival.address,
  windowStart: ({ arrival, timezone }) => csvDateTime(arrival.timeWindow?.start, timezone),
  windowEnd: ({ arrival, timezone }) => csvDateTime(arrival.timeWindow?.end, timezone),
  arrivedAt: ({ arrival, timezone }) => csvDateTime(arrival.evaluation?.arrivedAt, timezone),
  // Without a punctuality result the missing value is passed on as the cell, and no outcome is
  // claimed.
  result: ({ arrival, labels }) => {
    const punctuality = punctualityOfArrival(arrival.evaluation);
    return punctuality && labels.outcome(punctuality.outcome);
  },
  deviationMinutes: ({ arrival }) => arrival.evaluation?.deviationMinutes,
  toleranceMinutes: ({ arrival }) => arrival.evaluation?.toleranceMinutes,
  executor: ({ arrival }) => arrival.executorName,
} satisfies Record<string, (row: Row) => CsvCell>;

export type ArrivalCsvColumn = keyof typeof COLUMNS;

export type ArrivalCsvLabels = {
  /**
   * Handed to map as a bare function, so it must not rely on "this" and has to ignore the further
   * arguments map passes.
   */
  column: (column: ArrivalCsvColumn) => string;
  stop: (arrival: WaypointArrivalRecord) => string;
  outcome: (outcome: "onTime" | "early" | "late") => string;
  noCustomer: string;
};

/** Every arrival of a report, for spreadsheets. */
export function buildArrivalPunctualityCsv(
  arrivals: readonly WaypointArrivalRecord[],
  timezone: string,
  labels: ArrivalCsvLabels,
): string {
  const names = Object.keys(COLUMNS) as ArrivalCsvColumn[];
  // Header and cells both run over the same names, which keeps each value under its own heading.
  return toCsv([
    names.map(labels.column),
    ...arrivals.map((arrival) => names.map((name) => COLUMNS[name]({ arrival, timezone, labels }))),
  ]);
}
