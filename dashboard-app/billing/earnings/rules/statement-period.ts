import { DISPLAY_TIME_ZONE, formatZonedDateKey, zonedDateAndTimeToUtc } from "#app/runtime";

/** A month such as "month:2026-03". */
export type StatementMonth = `month:${string}`;
/** A month, a year such as "year:2026", or the month that runs now. */
export type StatementPeriodId = StatementMonth | `year:${string}` | "current-month";

/** RFC 3339; the end does not belong to the period. */
export type StatementPeriod = { periodStart: string; periodEnd: string };

const MONTH_LENGTH = 7;

/** Year and month without what marks them as a month: "2026-03". */
export const monthOf = (month: StatementMonth): string => month.slice("month:".length);

const firstInstant = (year: number, month: number) => {
  const first = new Date(Date.UTC(year, month - 1, 1)).toISOString().slice(0, 10);
  return zonedDateAndTimeToUtc(first, "00:00", DISPLAY_TIME_ZONE)?.toISOString() ?? "";
};

/** From when to when a statement goes. */
export function statementPeriod(id: StatementPeriodId, now: Date): StatementPeriod {
  if (id.startsWith("year:")) {
    const year = Number(id.slice("year:".length));
    return { periodStart: firstInstant(year, 1), periodEnd: firstInstant(year + 1, 1) };
  }
  const text = id === "current-month" ? formatZonedDateKey(now, DISPLAY_TIME_ZONE) : monthOf(id as StatementMonth);
  const [year = 0, month = 1] = text.split("-").map(Number);
  return { periodStart: firstInstant(year, month), periodEnd: firstInstant(year, month + 1) };
}

/** The month that runs and those before it, newest first. */
export function recentMonths(now: Date, count: number): StatementMonth[] {
  const [year = 0, month = 1] = formatZonedDateKey(now, DISPLAY_TIME_ZONE).split("-").map(Number);
  return Array.from({ length: count }, (_, back) => {
    const first = new Date(Date.UTC(year, month - 1 - back, 1)).toISOString();
    return `month:${first.slice(0, MONTH_LENGTH)}` as const;
  });
}

/** "March 2026" */
export const monthLabel = (month: StatementMonth, locale: string): string =>
  new Intl.DateTimeFormat(locale, { month: "long", year: "numeric", timeZone: "UTC" }).format(
    new Date(`${monthOf(month)}-01T00:00:00Z`),
  );
