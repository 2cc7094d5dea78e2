/*
 * Prices a monthly selection against a mapped price list. quoteTmsPlan checks the input, then
 * builds order and module lines, adds metered use and finally the discount of the term, which
 * covers the recurring lines alone. Amounts are in cents, and a selection that cannot be priced
 * throws TmsSelectionError instead of giving a partial quote. tmsQuoteTotal takes the same route
 * for callers that need just the sum.
 */
import { findTmsModule, type TmsContractTerm, type TmsPriceList, type TmsUsageMeterName } from "./tms-price-list";
import { tmsDispositionAmount } from "./tms-volume";

export const TMS_PATH_DISPOSITION = "disposition";
export const TMS_PATH_PROOF_ONLY = "proof_only";
export type TmsPriceListPath = typeof TMS_PATH_DISPOSITION | typeof TMS_PATH_PROOF_ONLY;

/**
 * Upper bound for orders, proofs, site counts and metered use alike.
 */
export const TMS_MAX_UNITS = 10_000_000;
/** In the order in which a quote lists them. */
export const TMS_USAGE_METERS: readonly TmsUsageMeterName[] = ["ai_request", "ecmr_issued"];

export type TmsPlanSelection = {
  path: TmsPriceListPath;
  /** Orders in a month, or proofs for a fleet that only buys those. */
  units: number;
  term?: TmsContractTerm | undefined;
  /**
   * A quantity left out or 0 counts as 1; more than 1 is possible only for modules billed by site.
   */
  modules?: readonly { id: string; quantity?: number }[];
  /** Expected in a month. */
  usage?: Partial<Record<TmsUsageMeterName, number>>;
};

export type TmsQuoteLine = {
  kind: "disposition" | "proof_only" | "module" | "usage" | "annual_discount";
  /**
   * For usage, the units beyond the included ones; 0 for the discount.
   */
  quantity: number;
  /** Below zero for the discount alone. */
  amountCents: number;
  moduleId?: string;
  meter?: TmsUsageMeterName;
};

export type TmsPlanQuote = {
  lines: TmsQuoteLine[];
  totalCents: number;
  /** So many orders that the price is agreed in person. */
  individual: boolean;
};

/** A selection that the price list has no price for. */
export class TmsSelectionError extends Error {
  override readonly name = "TmsSelectionError";
  constructor(reason: string) {
    super(`TMS quote: ${reason}`);
  }
}

/**
 * Refuses NaN, fractions and negative numbers as well as values above the limit.
 */
const isCount = (value: number) => Number.isSafeInteger(value) && value >= 0 && value <= TMS_MAX_UNITS;

/** Halves go up. */
export const roundedDivide = (a: number, b: number): number => Math.floor((2 * a + b) / (2 * b));

export const findTmsContractTerm = ({ contractTerms }: TmsPriceList, kind: TmsContractTerm) =>
  contractTerms.find((term) => term.kind === kind);

/** What a monthly amount comes to once the free months of a term are spread over the year. */
export function tmsTermMonthlyAmount(priceList: TmsPriceList, amountCents: number, term: TmsContractTerm): number {
  const offer = findTmsContractTerm(priceList, term);
  // Applies to "monthly" too: a price list must contain that term even though it may grant no free
  // months.
  if (!offer) throw new TmsSelectionError(`contract term ${term} is not offered`);
  // With two free months, 9,400 cents lose 18,800 / 12, rounded to 1,567, and leave 7,833.
  return amountCents - roundedDivide(amountCents * offer.freeMonthsPerYear, 12);
}

/** What a selection costs in a month, line by line. */
export function quoteTmsPlan(priceList: TmsPriceList, selection: TmsPlanSelection): TmsPlanQuote {
  const { path, units, term = "monthly", modules = [], usage = {} } = selection;
  if (!isCount(units)) throw new TmsSelectionError(`units must be 0–${TMS_MAX_UNITS}`);
  // Only a flag: the amounts are still calculated from the list, and the caller decides what to
  // show.
  const individual = units >= priceList.disposition.enterpriseFromUnits;

  if (path === TMS_PATH_PROOF_ONLY) {
    // Any key in usage counts here, even one whose value is undefined or 0.
    if (modules.length > 0 || Object.keys(usage).length > 0 || term !== "monthly") {
      throw new TmsSelectionError("the proof-only path has no modules, usage or contract term");
    }
    const amountCents = units * priceList.proofOnly.unitAmountCents;
    return { lines: [{ kind: "proof_only", quantity: units, amountCents }], totalCents: amountCents, individual };
  }
  // The type rules this out, but a value from outside the type system could still get here.
  if (path !== TMS_PATH_DISPOSITION) throw new TmsSelectionError(`unknown path ${String(path)}`);

  const recurring: TmsQuoteLine[] = [
    { kind: "disposition", quantity: units, amountCents: tmsDispositionAmount(priceList, units) },
    ...moduleLines(priceList, modules),
  ];
  // Summed before usage is added, which keeps metered use out of the discount.
  const recurringCents = sumOf(recurring);
  const lines = [...recurring, ...usageLines(priceList, modules, usage)];
  // Taken from the sum rather than per line, so rounding happens once and the lines add up exactly
  // to the total.
  const discountCents = recurringCents - tmsTermMonthlyAmount(priceList, recurringCents, term);
  if (discountCents > 0) lines.push({ kind: "annual_discount", quantity: 0, amountCents: -discountCents });
  return { lines, totalCents: sumOf(lines), individual };
}

const sumOf = (lines: readonly TmsQuoteLine[]) => lines.reduce((sum, { amountCents }) => sum + amountCents, 0);

type ModuleSelection = NonNullable<TmsPlanSelection["modules"]>;

function moduleLines(priceList: TmsPriceList, selected: ModuleSelection): TmsQuoteLine[] {
  // Catches an id chosen twice, which would otherwise be charged twice.
  const taken = new Set<string>();
  return selected.map(({ id, quantity: wanted }) => {
    const module = findTmsModule(priceList, id);
    if (!module) throw new TmsSelectionError(`unknown module ${id}`);
    if (taken.has(id)) throw new TmsSelectionError(`module ${id} is selected twice`);
    taken.add(id);
    const quantity = wanted || 1;
    // The fallback above only replaces empty values, so −1 or 2.5 still has to be refused here.
    const isPossible = isCount(quantity) && quantity >= 1 && (module.billingUnit === "site" || quantity === 1);
    if (!isPossible) throw new TmsSelectionError(`module ${id} needs quantity 1 or a site count`);
    return { kind: "module", quantity, amountCents: module.monthlyAmountCents * quantity, moduleId: id };
  });
}

function usageLines(
  priceList: TmsPriceList,
  selected: ModuleSelection,
  usage: NonNullable<TmsPlanSelection["usage"]>,
): TmsQuoteLine[] {
  const unpriced = (meter: string) => new TmsSelectionError(`meter ${meter} belongs to no selected module`);
  // The loop below visits known meters only and would silently skip a misspelt one.
  for (const meter of Object.keys(usage)) if (!TMS_USAGE_METERS.some((known) => known === meter)) throw unpriced(meter);

  return TMS_USAGE_METERS.flatMap((meter): TmsQuoteLine[] => {
    // A meter that is not mentioned costs nothing; one given as undefined becomes NaN below and is
    // refused.
    if (!Object.hasOwn(usage, meter)) return [];
    for (const { id } of selected) {
      // The first selected module that prices the meter decides, so its included units apply and
      // the use is charged once.
      const price = findTmsModule(priceList, id)?.usage.find((priced) => priced.meter === meter);
      if (!price) continue;
      const units = usage[meter] ?? Number.NaN;
      if (!isCount(units)) throw new TmsSelectionError(`usage of ${meter} must be 0–${TMS_MAX_UNITS}`);
      const quantity = units - price.includedUnits;
      // Use within the included units gives no line, not a line of 0 cents.
      if (quantity <= 0) return [];
      const amountCents = roundedDivide(quantity * price.amountCents, price.perUnits);
      return [{ kind: "usage", quantity, amountCents, moduleId: id, meter }];
    }
    throw unpriced(meter);
  });
}

/** What so many orders and these modules cost in a month, without what is billed by use. */
export const tmsQuoteTotal = (
  priceList: TmsPriceList,
  units: number,
  term: TmsContractTerm,
  moduleIds: readonly string[] = [],
): number => {
  // Repeated ids are merged because quoteTmsPlan would throw on them. A module billed by site is
  // counted for one site.
  const modules = [...new Set(moduleIds)].map((id) => ({ id, quantity: 1 }));
  return quoteTmsPlan(priceList, { path: TMS_PATH_DISPOSITION, units, term, modules }).totalCents;
};
