/*
 * Turns an order's extras into priced lines, once for the customer's price and once for a fleet's
 * own bill, and works out the route's share of a tariff. Both builders name an extra by the same
 * path through its catalog entry. Amounts leave here as plain numbers of cents, ready to be added
 * up.
 */
import { moneyToCents } from "#app/runtime";
import type { InternalOrderDispatchView } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { FleetFareBreakdown } from "#sdk/gen/pricing/v1/pricing_pb";
import {
  type CatalogExtra,
  extraAmountCents,
  extraKey,
  extraLabel,
  findCatalogExtra,
  isPriorityFeeExtra,
} from "./order-extras";

/** A line of an order's price. */
export type MoneyRow = { key: string; label: string; amountCents: number };

export type MoneyRowTexts = {
  /** For extras without a name. */
  fallbackLabel: string;
  catalogExtras?: readonly CatalogExtra[];
  locale: string;
};

export const sumOfRows = (rows: readonly MoneyRow[]): number =>
  rows.reduce((sum, { amountCents }) => sum + amountCents, 0);

/** The extras that the customer pays, without the priority fee. Old orders know only what they cost together. */
export function customerExtrasRows(
  order: Order | undefined,
  priorityFeeCents: number,
  { fallbackLabel, catalogExtras = [], locale }: MoneyRowTexts,
): MoneyRow[] {
  if (!order) return [];
  const rows = order.extras.flatMap((extra, position) => {
    const amountCents = extraAmountCents(extra);
    if (isPriorityFeeExtra(extra) || amountCents === 0) return [];
    const label = extraLabel(extra, fallbackLabel, findCatalogExtra(catalogExtras, extra.extraId), locale);
    return [{ key: extraKey(extra, position), label, amountCents }];
  });
  // Counts only when no line is left above. With a total of 1200 and a priority fee of 500 the
  // order gets one line of 700; with a total of 500 nothing remains and the list stays empty.
  const aggregateCents = Number(order.extrasTotalCents) - priorityFeeCents;
  if (rows.length > 0 || aggregateCents <= 0) return rows;
  return [{ key: "extras-total", label: fallbackLabel, amountCents: aggregateCents }];
}

/** The extras on a fleet's own bill, named as the order names them. */
export function internalAccessorialRows(
  view: Pick<InternalOrderDispatchView, "accessorials">,
  order: Order | undefined,
  { fallbackLabel, catalogExtras = [], locale }: MoneyRowTexts,
): MoneyRow[] {
  // A copy, because a match is taken out of it: two accessorials with the same code use up two
  // extras, and the order itself keeps its list.
  const unmatched = [...(order?.extras ?? [])];
  return view.accessorials.map(({ code, label, amount }, position) => {
    const match = code ? unmatched.findIndex(({ extraId }) => extraId === code) : -1;
    const [extra] = match >= 0 ? unmatched.splice(match, 1) : [];
    const ownLabel = label || fallbackLabel;
    return {
      key: `${code || "accessorial"}-${position}`,
      label: extra ? extraLabel(extra, ownLabel, findCatalogExtra(catalogExtras, extra.extraId), locale) : ownLabel,
      amountCents: moneyToCents(amount),
    };
  });
}

/** What the route costs by the fleet's tariff, without extras. */
export function tariffRouteCents({
  baseFareCents,
  distanceLines,
  minFareApplied,
  minFareCents,
}: FleetFareBreakdown): number {
  const routeCents = distanceLines.reduce((sum, line) => sum + line.amountCents, baseFareCents);
  // The minimum replaces the sum and is not added to it: a base fare of 3000 and a line of 2000
  // make 5000, so an applied minimum of 9000 gives 9000.
  return Number(minFareApplied && minFareCents > routeCents ? minFareCents : routeCents);
}
