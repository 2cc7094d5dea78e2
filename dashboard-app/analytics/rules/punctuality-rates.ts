/** Arrivals or visits by their outcome, as the platform counts them; a missing count is none. */
export type OutcomeCounts<Outcome extends string> = Partial<Record<Outcome, bigint>>;

export type ArrivalOutcome = "onTime" | "early" | "late";
export type FacilityOutcome = "onTime" | "late" | "noShow";

const ARRIVAL_OUTCOMES = ["onTime", "early", "late"] as const;
const FACILITY_OUTCOMES = ["onTime", "late", "noShow"] as const;

function total<Outcome extends string>(counts: OutcomeCounts<Outcome>, outcomes: readonly Outcome[]): bigint {
  return outcomes.reduce((sum, outcome) => sum + (counts[outcome] ?? 0n), 0n);
}

const rateOf =
  <Outcome extends string>(outcomes: readonly Outcome[]) =>
  (counts: OutcomeCounts<Outcome | "onTime">): number | null => {
    const all = total(counts, outcomes);
    return all > 0n ? Number(counts.onTime ?? 0n) / Number(all) : null;
  };

export const arrivalEvaluatedTotal = (counts: OutcomeCounts<ArrivalOutcome>): bigint => total(counts, ARRIVAL_OUTCOMES);
export const facilityEvaluatedTotal = (counts: OutcomeCounts<FacilityOutcome>): bigint =>
  total(counts, FACILITY_OUTCOMES);

/** The share that was on time; null while nothing was evaluated. */
export const arrivalOnTimeRate = rateOf(ARRIVAL_OUTCOMES);
export const facilityOnTimeRate = rateOf(FACILITY_OUTCOMES);

const difference = (current: number | null, previous: number | null): number | null =>
  current === null || previous === null ? null : current - previous;

/** How the rate moved against the period before. */
export const arrivalRateChange = (current: OutcomeCounts<ArrivalOutcome>, previous: OutcomeCounts<ArrivalOutcome>) =>
  difference(arrivalOnTimeRate(current), arrivalOnTimeRate(previous));
export const facilityRateChange = (current: OutcomeCounts<FacilityOutcome>, previous: OutcomeCounts<FacilityOutcome>) =>
  difference(facilityOnTimeRate(current), facilityOnTimeRate(previous));

/** "91.2%", or a dash where there is no rate. */
export function formatRate(rate: number | null, locale: string): string {
  return rate === null ? "—" : rate.toLocaleString(locale, { style: "percent", maximumFractionDigits: 1 });
}

/** Percentage points with their sign: "+3.4". */
export function formatRateChangePoints(change: number, locale: string): string {
  return (change * 100).toLocaleString(locale, { signDisplay: "always", maximumFractionDigits: 1 });
}

/** A change as a share with its sign: "+12.5%". */
export const formatSignedRate = (change: number, locale: string): string =>
  change.toLocaleString(locale, { style: "percent", signDisplay: "exceptZero", maximumFractionDigits: 1 });
