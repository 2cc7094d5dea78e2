/*
 * Turns the recurrence rule of a series into dated days, each marked as planned, skipped or a
 * holiday. Days of the rule come first, extra dates are laid over them, and range, end and pause
 * then cut the result.
 */
import { type Series, SeriesStatus } from "#sdk/gen/orders/v1/series_pb";
import { dayKey } from "./days";
import { holidayOn } from "./holidays";
import { occurrencesOf } from "./occurrences";

export type PlannedDay = { key: string; kind: "planned" | "holiday" | "skipped"; extra: boolean; holidayName: string };

/** The days of a series within a range, with those on which nothing is driven. */
export function plannedDays(series: Series, from: string, to: string): PlannedDay[] {
  const { rule, status } = series;
  if (!rule) return [];
  const lastDate = status === SeriesStatus.ENDED ? dayKey(series.lastDate) : "";
  const pausedFrom = status === SeriesStatus.PAUSED ? dayKey(series.pausedFrom) : "";
  const skipped = new Set(series.skippedDates.map(dayKey));
  const extra = new Set(series.extraDates.map(dayKey));

  const days = new Map<string, PlannedDay>();
  for (const key of occurrencesOf(rule)) {
    // Keys such as 2027-03-26 sort as text in date order, so this stop relies on occurrences that
    // rise.
    if (key > to) break;
    const holidayName = holidayOn(key, rule.holidayRegion) ?? "";
    const kind = skipped.has(key) ? "skipped" : holidayName ? "holiday" : "planned";
    days.set(key, { key, kind, extra: false, holidayName });
  }
  // An extra date replaces the entry of the same day, even a skipped one or a holiday.
  for (const key of extra) days.set(key, { key, kind: "planned", extra: true, holidayName: "" });
  // The last date itself stays in, while the first day of a pause is already out.
  return [...days.values()]
    .filter(
      ({ key }) => key >= from && key <= to && !(lastDate && key > lastDate) && !(pausedFrom && key >= pausedFrom),
    )
    .sort((a, b) => (a.key < b.key ? -1 : 1));
}
