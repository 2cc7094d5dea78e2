import type { ArrivalOutcome, FacilityOutcome, OutcomeCounts } from "./punctuality-rates";

/** Longer periods are drawn by the week. */
const MAX_DAILY_POINTS = 62;
const WEEK_DAYS = 7;

/** The outcomes of one day, or of the days that follow its date in a week. */
export type PunctualityPoint<Outcome extends string> = { date: string; counts: OutcomeCounts<Outcome> };
export type PunctualitySeries<Outcome extends string> = {
  granularity: "day" | "week";
  points: { date: string; counts: Record<Outcome, bigint> }[];
};

/** The outcomes of a period as a chart draws them: by the day, or by the week when it is long. */
export function outcomeSeries<Outcome extends string>(
  days: readonly PunctualityPoint<Outcome>[],
  outcomes: readonly Outcome[],
): PunctualitySeries<Outcome> {
  const step = days.length > MAX_DAILY_POINTS ? WEEK_DAYS : 1;
  const points = days
    .filter((_day, index) => index % step === 0)
    .map(({ date }, position) => {
      const group = days.slice(position * step, (position + 1) * step);
      const sum = (outcome: Outcome) => group.reduce((count, day) => count + (day.counts[outcome] ?? 0n), 0n);
      const counts = Object.fromEntries(outcomes.map((outcome) => [outcome, sum(outcome)])) as Record<Outcome, bigint>;
      return { date, counts };
    });
  return { granularity: step === 1 ? "day" : "week", points };
}

export const arrivalPunctualitySeries = (days: readonly PunctualityPoint<ArrivalOutcome>[]) =>
  outcomeSeries(days, ["onTime", "early", "late"]);

export const facilityPunctualitySeries = (days: readonly PunctualityPoint<FacilityOutcome>[]) =>
  outcomeSeries(days, ["onTime", "late", "noShow"]);

/** The minutes of delay that a bucket stands for. An open one begins after its last excluded minute: "over 60 min". */
export function latenessBucketRange({ minMinutes, maxMinutes }: { minMinutes: number; maxMinutes?: number }) {
  return maxMinutes === undefined ? { from: minMinutes - 1 } : { from: minMinutes, to: maxMinutes };
}
