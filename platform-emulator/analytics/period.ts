import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { invalid } from "../rpc/refusal";

const DAY_MS = 86_400_000;
const CALENDAR_DATE = /^\d{4}-\d{2}-\d{2}$/;
/** Reports look back a year at most; twice that with the period before. */
const MAX_DAYS = 370;

/** Calendar dates in a zone, and the same number of days before them. */
export type Period = {
  /** Every day of the period. */
  days: string[];
  dayOf: (time: Date | Timestamp | undefined) => string;
  isCurrent: (day: string) => boolean;
  isPrevious: (day: string) => boolean;
};

const dayNumber = (date: string) => Date.parse(`${date}T00:00:00Z`) / DAY_MS;
const dateOf = (day: number) => new Date(day * DAY_MS).toISOString().slice(0, 10);

/** Reads the period that a report is asked for. `toDate` is no longer part of it. */
export function readPeriod({ fromDate, toDate }: { fromDate: string; toDate: string }, timeZone: string): Period {
  if (![fromDate, toDate].every((date) => CALENDAR_DATE.test(date))) throw invalid("two calendar dates are needed");
  const length = dayNumber(toDate) - dayNumber(fromDate);
  if (!(length > 0 && length <= MAX_DAYS)) throw invalid("that is no period");
  let format: Intl.DateTimeFormat;
  try {
    format = new Intl.DateTimeFormat("en-CA", { timeZone, year: "numeric", month: "2-digit", day: "2-digit" });
  } catch {
    throw invalid("that is no time zone");
  }
  const before = dateOf(dayNumber(fromDate) - length);
  return {
    days: Array.from({ length }, (_, index) => dateOf(dayNumber(fromDate) + index)),
    dayOf: (time) => (time ? format.format(time instanceof Date ? time : timestampDate(time)) : ""),
    isCurrent: (day) => day >= fromDate && day < toDate,
    isPrevious: (day) => day >= before && day < fromDate,
  };
}

/** The middle one of many; 0 of none. */
export function median(values: readonly number[]): number {
  const sorted = [...values].sort((one, other) => one - other);
  return sorted[Math.floor(sorted.length / 2)] ?? 0;
}

const BUCKETS: [from: number, to?: number][] = [[1, 15], [16, 30], [31, 60], [61]];

/** How many were how late, from a quarter of an hour to more than an hour. */
export const latenessBuckets = (minutes: readonly number[]) =>
  BUCKETS.map(([minMinutes, maxMinutes]) => ({
    minMinutes,
    maxMinutes,
    count: BigInt(minutes.filter((late) => late >= minMinutes && late <= (maxMinutes ?? late)).length),
  }));

/** Exports fetch many rows at once. */
export const REPORT_PAGE_SIZE = 500;
