/*
 * Converts the price of a lot into cents per month and adds up such amounts over several lots. One
 * function tells how many priced units a run has, the schedule tells how many runs fall in a
 * month, and the two are multiplied with price and vehicles. Units and runs stay fractions until
 * the end, so the cents are rounded once. Whatever cannot be determined becomes null and carries
 * through to the total.
 */
import { TenderDemandPeriod, type TenderLot, TenderLotKind, TenderPriceUnit } from "#sdk/gen/orders/v1/tender_pb";
import { countRuns } from "./schedule-summary";

/** An exact number: 74.3 km are 743 tenths. */
export type Fraction = { numerator: number; denominator: number };

const whole = (numerator: number): Fraction => ({ numerator, denominator: 1 });

/** How often the price of a lot is due on one run. */
export function lotUnitsPerOccurrence({ priceUnit, schedule, stops, distanceKm }: TenderLot): Fraction | null {
  switch (priceUnit) {
    case TenderPriceUnit.PER_TOUR:
    case TenderPriceUnit.PER_DAY:
      return whole(1);
    case TenderPriceUnit.PER_HOUR:
      return schedule && schedule.hoursPerOccurrence > 0 ? whole(schedule.hoursPerOccurrence) : null;
    case TenderPriceUnit.PER_KM: {
      // A lot that serves an area is priced on the middle of its estimated range: 80 to 120 km
      // become 200/2, which is 100 km. It is enough that the upper bound is above zero.
      if (stops.some(({ place }) => place.case === "area")) {
        const { kmMin = 0, kmMax = 0 } = schedule?.occurrenceEstimate ?? {};
        return kmMax > 0 ? { numerator: kmMin + kmMax, denominator: 2 } : null;
      }
      // Distances are taken to the nearest tenth, so 0.04 km becomes 0 tenths and gives no number.
      const tenths = Math.round(distanceKm * 10);
      return tenths > 0 ? { numerator: tenths, denominator: 10 } : null;
    }
    default:
      return null;
  }
}

/** Such a period's share of a month. */
const periodsPerMonth = {
  [TenderDemandPeriod.UNSPECIFIED]: null,
  [TenderDemandPeriod.WEEK]: { numerator: 365, denominator: 84 },
  [TenderDemandPeriod.MONTH]: whole(1),
  [TenderDemandPeriod.YEAR]: { numerator: 1, denominator: 12 },
} satisfies Record<TenderDemandPeriod, Fraction | null>;

export type MonthlyEstimate = { monthlyCents: number | null; occurrencesInWindow?: number; windowDays?: number };

const NO_ESTIMATE: MonthlyEstimate = { monthlyCents: null };

/** What recurring work brings in a month at a price. */
export function lotMonthlyEstimate(lot: TenderLot, priceCents: number): MonthlyEstimate {
  const { schedule } = lot;
  if (lot.kind !== TenderLotKind.RECURRING || !schedule || !Number.isInteger(priceCents)) return NO_ESTIMATE;
  const vehicles = Math.max(1, schedule.vehiclesPerOccurrence);
  // A monthly price needs no run count, so it is settled before the shape of the schedule is
  // looked at.
  if (lot.priceUnit === TenderPriceUnit.PER_MONTH) return { monthlyCents: priceCents * vehicles };

  const units = lotUnitsPerOccurrence(lot);
  // Null when the units per run are unknown; a fixed schedule still reports its run count and
  // window in that case.
  const monthly = (runs: Fraction) =>
    units &&
    Math.round((vehicles * priceCents * units.numerator * runs.numerator) / (units.denominator * runs.denominator));
  if (schedule.shape.case === "onDemand") {
    const { period, minCount, maxCount } = schedule.shape.value;
    const share = periodsPerMonth[period];
    if (!share) return NO_ESTIMATE;
    // Takes the middle of the two counts, with the halving moved into the denominator. For 3 to 5
    // runs a week that is 8 × 365 over 2 × 84, about 17.38 runs a month.
    const numerator = (minCount + maxCount) * share.numerator;
    return { monthlyCents: monthly({ numerator, denominator: 2 * share.denominator }) };
  }
  const runs = schedule.shape.case === "fixed" ? countRuns(schedule, schedule.shape.value) : null;
  if (!runs) return NO_ESTIMATE;
  const { occurrences, days } = runs;
  // Work of less than a month is not stretched to one.
  const isShort = 12 * days < 365;
  // The short case reaches up to 30 days, as 12 × 30 is 360. There 10 runs stay 10, while 250 runs
  // in 365 days become 250/12, about 20.83 a month. A window of 0 days is short as well, which
  // keeps the denominator from being zero.
  const runsPerMonth = isShort ? whole(occurrences) : { numerator: occurrences * 365, denominator: 12 * days };
  return { monthlyCents: monthly(runsPerMonth), occurrencesInWindow: occurrences, windowDays: days };
}

/** What an offer for several lots comes to: once for single transports, in a month for regular work. */
export function offerTotal(prices: readonly { lot: TenderLot; cents: number }[]): {
  cents: number;
  isMonthly: boolean;
} | null {
  const isOnce = prices.every(({ lot }) => lot.priceUnit === TenderPriceUnit.TOTAL);
  // Once one lot is not priced as a total, all of them go through the monthly estimate. A lot
  // priced as a total has no units per run there and yields null, so a mixture has no sum.
  const amounts = prices.map(({ lot, cents }) => (isOnce ? cents : lotMonthlyEstimate(lot, cents).monthlyCents));
  const known = amounts.filter((amount) => amount !== null);
  // A sum needs at least two lots and a known amount for each of them.
  if (known.length < 2 || known.length < prices.length) return null;
  return { cents: known.reduce((sum, amount) => sum + amount, 0), isMonthly: !isOnce };
}
