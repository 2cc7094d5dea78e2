import { formatDateParts, zonedLocalToUtc } from "#app/runtime";
import type { DailyReliability, ReliabilityFigures } from "#sdk/gen/payments/v1/reliability_pb";
import type { AnalyticsRange } from "../rules/analytics-range";
import { outcomeSeries } from "../rules/punctuality-series";

type Counted = Pick<ReliabilityFigures, "keptCount" | "freeReleaseCount" | "paidReleaseCount" | "noShowCount">;

/** What became of accepted orders. */
export const reliabilityCounts = ({ keptCount, freeReleaseCount, paidReleaseCount, noShowCount }: Counted) => ({
  kept: keptCount,
  free: freeReleaseCount,
  paid: paidReleaseCount,
  noShows: noShowCount,
});

/** The share of commitments that was kept; null where none was made. */
export const keptRate = (figures: Pick<ReliabilityFigures, "acceptedCount" | "keptRateBasisPoints"> | undefined) =>
  figures && figures.acceptedCount > 0 ? figures.keptRateBasisPoints / 10_000 : null;

/** A period's first instant, and the first one after it. */
export function periodInstants({ fromDate, toDate, timezone }: AnalyticsRange): { start: Date; end: Date } {
  const midnight = (date: string) => zonedLocalToUtc(`${date}T00:00`, timezone) ?? new Date(`${date}T00:00:00Z`);
  return { start: midnight(fromDate), end: midnight(toDate) };
}

/** What became of the orders of each day or week. */
export const reliabilitySeries = (days: readonly DailyReliability[]) =>
  outcomeSeries(
    days.flatMap((figures) => {
      const { kept, free, paid, noShows } = reliabilityCounts(figures);
      const counts = { kept: BigInt(kept), free: BigInt(free), paid: BigInt(paid), noShows: BigInt(noShows) };
      return figures.day ? { date: formatDateParts(figures.day), counts } : [];
    }),
    ["kept", "free", "paid", "noShows"],
  );
