/*
 * Splits a month's price into the amount for orders, one line per module and the discount from the
 * contract term. The term is applied once, to the sum, so the pieces less the discount equal the
 * total.
 */
import {
  findTmsContractTerm,
  findTmsModule,
  type TmsContractTerm,
  type TmsPriceList,
  tmsDispositionAmount,
  tmsTermMonthlyAmount,
} from "#app/plans-payments/contract";

export type TmsFeeBreakdownData = {
  /** Left out where orders are billed by use alone. */
  disposition?: { units: number; cents: number } | undefined;
  lines: { moduleId: string; cents: number }[];
  discountCents: number;
  freeMonthsPerYear: number;
  totalCents: number;
};

/** What a month costs at most, piece by piece. */
export function tmsFeeBreakdown(
  priceList: TmsPriceList,
  { units, moduleIds, term }: { units: number; moduleIds: readonly string[]; term: TmsContractTerm },
): TmsFeeBreakdownData {
  const disposition = units > 0 ? { units, cents: tmsDispositionAmount(priceList, units) } : undefined;
  // An id for which the price list has no module gives no line and adds nothing to the sum.
  const lines = moduleIds.flatMap((moduleId) => {
    const module = findTmsModule(priceList, moduleId);
    return module ? { moduleId, cents: module.monthlyAmountCents } : [];
  });
  // With 20000 cents for orders and 5000 for modules this is 25000. If the term brings that to
  // 22500, the discount is 2500.
  const recurring = lines.reduce((sum, { cents }) => sum + cents, disposition?.cents ?? 0);
  const totalCents = tmsTermMonthlyAmount(priceList, recurring, term);
  return {
    disposition,
    lines,
    discountCents: recurring - totalCents,
    freeMonthsPerYear: findTmsContractTerm(priceList, term)?.freeMonthsPerYear ?? 0,
    totalCents,
  };
}
