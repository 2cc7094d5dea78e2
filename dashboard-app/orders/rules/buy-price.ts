/*
 * Works out what an order's transport costs and what remains of the sell price.
 * `subcontractPriceView` looks first at an open carrier engagement, then at the assignment through
 * `assignmentBuyPrice`, and adds the margin and the right to edit. Amounts are cents, and null
 * stands for a price that is not set. A margin exists only for sell prices in EUR, and
 * `formatShareAmount` turns it into text.
 */
import { formatMoney } from "#app/runtime";
import type { Money } from "#sdk/gen/common/v1/types_pb";
import { AssignmentKind, type Order, type OrderAssignment } from "#sdk/gen/orders/v1/order_pb";
import { carrierEngagementViewerRole, isOpenEngagement } from "./offer-earnings";
import { exactCents } from "./price-breakdown";

/** Who gets the buy price: a partner fleet, a subcontractor or the fleet's own driver. */
export type BuyPriceAudience = "carrier" | "subcontractor" | "driver";

/**
 * `editable` depends only on who gets the price; the viewer's own right is added later, as
 * `canEdit`.
 */
type BuyPrice = { audience: BuyPriceAudience; amountCents: number | null; editable: boolean };

/** What a fleet keeps of its price; `share` is a part of the sell price. */
export type SubcontractMargin = { cents: number; share: number | null };

export type SubcontractPriceView = BuyPrice & { margin: SubcontractMargin | null; canEdit: boolean };

export type SellPrice = { cents: number | null; currency: string };

/**
 * The `||` also turns 0 into null, so a price of zero counts as not set and gets no margin.
 */
const priceCents = (price: Money | undefined) => exactCents(price?.amountCents) || null;

export function assignmentBuyPrice(assignment: OrderAssignment | undefined): BuyPrice | null {
  const { kind, externalAssignee, claimedExternalAssignee, agreedPrice } = assignment ?? {};
  if (kind === AssignmentKind.EXTERNAL_DRIVER && externalAssignee) {
    return { audience: "subcontractor", amountCents: priceCents(externalAssignee.agreedPrice), editable: true };
  }
  // An external assignment without its assignee ends here too, as does a missing assignment, whose
  // `kind` is undefined.
  if (kind !== AssignmentKind.FLEET_MEMBER) return null;
  // He has taken the order over at this price.
  if (claimedExternalAssignee) {
    return { audience: "subcontractor", amountCents: priceCents(claimedExternalAssignee.agreedPrice), editable: false };
  }
  return { audience: "driver", amountCents: priceCents(agreedPrice), editable: true };
}

export function subcontractMargin(sell: SellPrice, buyCents: number | null): SubcontractMargin | null {
  // The buy price carries no currency here, so the sell currency alone decides whether the two are
  // subtracted.
  if (buyCents === null || sell.cents === null || sell.currency.toUpperCase() !== "EUR") return null;
  const cents = sell.cents - buyCents;
  // Selling at 10000 and buying at 8500 gives 1500 and 0.15; buying at 12000 gives -2000 and -0.2.
  // A sell price of 0 keeps its cents but has no share, which avoids a division by zero.
  return { cents, share: sell.cents > 0 ? cents / sell.cents : null };
}

/** "€15.00 (15%)" */
export function formatShareAmount({ cents, share }: SubcontractMargin, locale: string): string {
  const amount = formatMoney(cents, "EUR", locale);
  if (share === null) return amount;
  const percent = new Intl.NumberFormat(locale, { style: "percent", maximumFractionDigits: 0 }).format(share);
  return `${amount} (${percent})`;
}

export type SubcontractPriceInput = {
  order: Pick<Order, "organizationId" | "assignment" | "carrierEngagement">;
  viewerOrganizationId?: string;
  sell: SellPrice;
  canEditPrice: boolean;
  /** The fleet works with prices for its own drivers. */
  visible?: boolean;
};

/** What a fleet pays for an order that others drive, as far as the viewer's company may know. */
export function subcontractPriceView(input: SubcontractPriceInput): SubcontractPriceView | null {
  const { order, sell, canEditPrice, visible } = input;
  const { assignment, carrierEngagement: engagement } = order;
  const view = (price: BuyPrice): SubcontractPriceView => ({
    ...price,
    margin: subcontractMargin(sell, price.amountCents),
    canEdit: price.editable && canEditPrice,
  });
  if (engagement && isOpenEngagement(engagement.state)) {
    // A viewer in the carrier role skips the engagement's price and goes on to the assignment.
    if (carrierEngagementViewerRole(order, input.viewerOrganizationId) !== "carrier") {
      return view({ audience: "carrier", amountCents: priceCents(engagement.agreedPrice), editable: true });
    }
  }
  const assigning = assignment?.organizationId.trim();
  const viewer = input.viewerOrganizationId?.trim();
  // Another company's assignment stays hidden. The comparison needs both ids, so a blank one on
  // either side does not stop here.
  if (assigning && viewer && assigning !== viewer) return null;
  const price = assignmentBuyPrice(assignment);
  // Only an explicit false hides a driver's price, and only while none is set; an undefined
  // `visible` still shows the empty price.
  const isHidden = price?.audience === "driver" && price.amountCents === null && visible === false;
  return price && !isHidden ? view(price) : null;
}
