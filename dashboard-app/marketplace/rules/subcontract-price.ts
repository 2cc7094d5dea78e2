import { assignmentBuyPrice } from "#app/order-detail";
import { formatMoney } from "#app/runtime";
import type { Money } from "#sdk/gen/common/v1/types_pb";
import type { OrderAssignment } from "#sdk/gen/orders/v1/order_pb";

/** At most so much is printed on a transport order. */
export const SUBCONTRACT_TERMS_MAX_LENGTH = 20_000;

export const normalizeSubcontractTerms = (terms: string): string => terms.replace(/\r\n?/g, "\n").trim();

export type AssigneeKind = "carrier" | "subcontractor" | "driver" | "none";

/** Who is to drive, as far as an assignment that is being entered says it. */
export function assigneeKindOfDraft(draft: {
  mode: string;
  carrierOrganizationId?: string | undefined;
  crmAccountId?: string | undefined;
  driverId?: string | undefined;
}): AssigneeKind {
  const { mode, carrierOrganizationId, crmAccountId, driverId } = draft;
  if (mode === "carrier") return carrierOrganizationId?.trim() ? "carrier" : "none";
  if (mode === "external") return crmAccountId?.trim() ? "subcontractor" : "none";
  return driverId?.trim() ? "driver" : "none";
}

/** Fleets may hide what their own drivers get; partners always have a price. */
export const isBuyPriceFieldVisible = (visible: boolean | undefined, assignee: AssigneeKind): boolean =>
  visible !== false || assignee === "subcontractor" || assignee === "carrier";

/** An order's prices in one line: "€100.00 · Cash · Buy €85.00". */
export function internalOrderPriceSummary({
  sell,
  isCash,
  buyCents,
  locale,
  texts,
}: {
  sell?: string | null;
  isCash: boolean;
  buyCents: number | null;
  locale: string;
  texts: { cash: string; buy: (amount: string) => string };
}): string | null {
  const parts = [
    sell,
    sell && isCash && texts.cash,
    buyCents !== null && buyCents > 0 && texts.buy(formatMoney(buyCents, "EUR", locale)),
  ];
  return parts.filter(Boolean).join(" · ") || null;
}

export function driverAgreedPriceCents(assignment: OrderAssignment | undefined): number | null {
  const price = assignmentBuyPrice(assignment);
  return price?.audience === "driver" ? price.amountCents : null;
}

export const eurMoneyFromCents = (amountCents: number): Pick<Money, "amountCents" | "currency"> => ({
  amountCents: BigInt(amountCents),
  currency: "EUR",
});
