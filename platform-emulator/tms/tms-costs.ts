/*
 * Prices one period of a contract and returns it as an invoice preview, with amounts in whole
 * cents as bigint. The price list is read once on load, and a list without its order prices stops
 * the import. monthlyInvoice first narrows the period to the part that is charged, then adds
 * order, module, usage and discount lines in that order, because the discount is worked out from
 * the sum that stands before usage.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  TmsCommitmentState,
  type TmsContract,
  type TmsInvoiceLine,
  TmsInvoiceLineKind,
  TmsInvoiceLineSchema,
  type TmsInvoicePreview,
  TmsInvoicePreviewSchema,
  TmsProductScope,
  TmsSubscriptionState,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsBillingTerm, TmsPriceListSchema, type TmsUsageMeter } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { TMS_PRICE_LIST } from "../payments/tms-price-list";
import { daysBetween } from "./tms-months";

const { terms } = create(TmsPriceListSchema, TMS_PRICE_LIST);
if (!terms?.disposition || !terms.proofOnly) throw new Error("The price list is incomplete");
export const PRICES = { ...terms, disposition: terms.disposition, proofOnly: terms.proofOnly };

export type MonthlyUse = { orders: bigint; meters: { meter: TmsUsageMeter; units: bigint }[] };

const { ACTIVE, ENDING } = TmsSubscriptionState;
const later = (one: Date, other: Date) => (one > other ? one : other);

export const modulePrice = (id: string) => PRICES.modules.find((module) => module.id === id);

/** The price of so many orders: each tier prices only its own. */
function ordersAmount(orders: bigint): bigint {
  // below is where the previous tier ended, so a tier's flat amount is added once and only if an
  // order falls into it. With tiers ending at 100 and 200, 130 orders put 100 in the first and 30
  // in the second.
  let below = 0n;
  let sum = 0n;
  for (const { upToUnits, flatAmountCents, unitAmountCents } of PRICES.disposition.tiers) {
    const end = upToUnits && upToUnits < orders ? upToUnits : orders;
    if (end > below) sum += flatAmountCents + (end - below) * unitAmountCents;
    below = upToUnits;
    // Zero for upToUnits marks the tier without an upper end, so nothing after it is read.
    if (!upToUnits) break;
  }
  return sum;
}

/** What a month costs under a contract; nothing while it is free or not concluded. */
export function monthlyInvoice(
  contract: TmsContract,
  [start, end]: [Date, Date],
  { orders, meters }: MonthlyUse,
): TmsInvoicePreview | undefined {
  const isBinding = [TmsCommitmentState.COMMITTED, TmsCommitmentState.CANCELLING].includes(contract.state);
  const from = contract.trialEndsAt ? later(start, timestampDate(contract.trialEndsAt)) : start;
  const to = contract.endsAt && timestampDate(contract.endsAt) < end ? timestampDate(contract.endsAt) : end;
  // A trial that covers the period, or a contract that ended before it, leaves from at or after
  // to.
  if (!isBinding || from >= to) return undefined;

  const lines: Omit<Partial<TmsInvoiceLine>, "$typeName" | "$unknown">[] = [];
  if (contract.path === TmsProductScope.PROOF_ONLY) {
    const amountCents = orders * PRICES.proofOnly.unitAmountCents;
    lines.push({ kind: TmsInvoiceLineKind.PROOF_ONLY, quantity: orders, amountCents });
  } else {
    lines.push({ kind: TmsInvoiceLineKind.DISPOSITION, quantity: orders, amountCents: ordersAmount(orders) });
  }
  const monthDays = daysBetween(start, end);
  for (const { moduleId, state, until, freeUntil } of contract.modules) {
    const price = modulePrice(moduleId);
    if (!price || ![ACTIVE, ENDING].includes(state)) continue;
    // A module that was kept during its trial stays free until then; one that ends is paid until then.
    const [free, end] = state === ACTIVE ? [until] : [freeUntil, until];
    const first = free ? later(from, timestampDate(free)) : from;
    // Here end is the module's own and hides the end of the period. daysBetween gives 0 when the
    // free time outlasts the paid time.
    const days = daysBetween(first, end && timestampDate(end) < to ? timestampDate(end) : to);
    if (days === 0) continue;
    // The share is rounded down: 3000 cents for 10 of 31 days are 967.
    lines.push({
      kind: TmsInvoiceLineKind.MODULE,
      quantity: 1n,
      moduleId,
      amountCents: (price.monthlyAmountCents * BigInt(days)) / BigInt(monthDays),
      ...(days < monthDays && { chargedDays: days, monthDays }),
    });
  }
  const recurring = lines.reduce((sum, { amountCents = 0n }) => sum + amountCents, 0n);
  for (const { meter, units } of meters) {
    for (const { moduleId } of contract.modules) {
      const price = modulePrice(moduleId)?.usage.find((one) => one.meter === meter);
      if (!price || units <= price.includedUnits) continue;
      const quantity = units - price.includedUnits;
      // Rounds half a cent up in whole numbers: 3 units at 50 cents per 100 are 1.5 cents, and
      // (300 + 100) / 200 gives 2.
      const amountCents = (2n * quantity * price.amountCents + price.perUnits) / (2n * price.perUnits);
      lines.push({ kind: TmsInvoiceLineKind.USAGE, quantity, moduleId, meter, amountCents });
      // Without the break, a second module that prices the same meter would bill the same units
      // again.
      break;
    }
  }
  const term = PRICES.contractTerms.find(({ kind }) => kind === contract.term);
  // A twelfth of the recurring sum for each free month, rounded to the nearest cent: 10000 cents
  // with 2 free months give 40012 / 24, so 1667.
  const discount = (2n * recurring * BigInt(term?.freeMonthsPerYear ?? 0) + 12n) / 24n;
  if (contract.term === TmsBillingTerm.ANNUAL && discount > 0n) {
    lines.push({ kind: TmsInvoiceLineKind.ANNUAL_DISCOUNT, amountCents: -discount });
  }
  return create(TmsInvoicePreviewSchema, {
    currency: PRICES.currency,
    netTotalCents: lines.reduce((sum, { amountCents = 0n }) => sum + amountCents, 0n),
    issuesAt: timestampFromDate(end),
    lines: lines.map((line) => create(TmsInvoiceLineSchema, line)),
  });
}
