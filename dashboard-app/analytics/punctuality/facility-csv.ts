/*
 * Builds the spreadsheet text for facility visits from a single table of column functions. Each
 * function gets the visit, the time zone and the labels, so the caller supplies all wording.
 * Values that depend on a check-in go through `checkedIn`, which leaves them blank for a truck
 * that did not come.
 */
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { formatOrderReference } from "#app/orders";
import { type CsvCell, toCsv } from "#app/runtime";
import type { FacilityVisit } from "#sdk/gen/facilities/v1/facilities_pb";
import { csvDateTime } from "./csv-date-time";
import { type FacilityOutcomeKey, facilityOutcome } from "./facility-outcomes";

const MINUTE_MS = 60_000;

/** Whole minutes between two readings of a clock without seconds; nothing when one is missing or they are in disorder. */
export function minutesBetween(start: Timestamp | undefined, end: Timestamp | undefined): number | undefined {
  if (!start || !end) return undefined;
  // Each reading is cut to its minute before subtracting, to agree with the times on display:
  // 10:00:59 to 10:01:00 gives 1, where subtracting first would give 0.
  const minutes = Math.floor(timestampMs(end) / MINUTE_MS) - Math.floor(timestampMs(start) / MINUTE_MS);
  return minutes < 0 ? undefined : minutes;
}

type Row = { visit: FacilityVisit; timezone: string; labels: FacilityCsvLabels };

/** What is only known of a truck that has checked in. */
const checkedIn = ({ visit }: Row) => (visit.evaluation?.checkedInAt ? visit.evaluation : undefined);

/**
 * Key order is column order in the file, and `labels.column` turns each key into its heading.
 */
const COLUMNS = {
  order: ({ visit }) => formatOrderReference(visit.orderReference || visit.orderId),
  orderId: ({ visit }) => visit.orderId,
  direction: ({ visit, labels }) => labels.direction(visit),
  slotStart: ({ visit, timezone }) => csvDateTime(visit.scheduledStart, timezone),
  slotEnd: ({ visit, timezone }) => csvDateTime(visit.scheduledEnd, timezone),
  checkedInAt: (row) => csvDateTime(checkedIn(row)?.checkedInAt, row.timezone),
  result: ({ visit, labels }) => {
    const outcome = facilityOutcome(visit.evaluation);
    // A visit not yet judged passes null on as its cell, without asking for a label.
    return outcome && labels.outcome(outcome);
  },
  minutesLate: (row) => checkedIn(row)?.deviationMinutes,
  // A no-show can carry a grace period too; it is left blank like the lateness.
  graceMinutes: (row) => checkedIn(row)?.graceMinutes,
  carrier: ({ visit, labels }) => visit.carrierName || labels.unknownCarrier,
  resource: ({ visit }) => visit.resourceName,
  licensePlate: ({ visit }) => visit.externalLicensePlate,
  serviceStartedAt: ({ visit, timezone }) => csvDateTime(visit.serviceStartedAt, timezone),
  completedAt: ({ visit, timezone }) => csvDateTime(visit.completedAt, timezone),
  waitMinutes: (row) => minutesBetween(checkedIn(row)?.checkedInAt, row.visit.serviceStartedAt),
  // Without a check-in this stays blank, even if a completion time was recorded.
  minutesOnSite: (row) => minutesBetween(checkedIn(row)?.checkedInAt, row.visit.completedAt),
} satisfies Record<string, (row: Row) => CsvCell>;

export type FacilityCsvColumn = keyof typeof COLUMNS;

export type FacilityCsvLabels = {
  column: (column: FacilityCsvColumn) => string;
  direction: (visit: FacilityVisit) => string;
  outcome: (outcome: FacilityOutcomeKey) => string;
  unknownCarrier: string;
};

/** Every visit of a report, for spreadsheets. */
export function buildFacilityPunctualityCsv(
  visits: readonly FacilityVisit[],
  timezone: string,
  labels: FacilityCsvLabels,
): string {
  // Header and rows walk the same array, which keeps headings above their values.
  const names = Object.keys(COLUMNS) as FacilityCsvColumn[];
  return toCsv([
    names.map(labels.column),
    ...visits.map((visit) => names.map((name) => COLUMNS[name]({ visit, timezone, labels }))),
  ]);
}
