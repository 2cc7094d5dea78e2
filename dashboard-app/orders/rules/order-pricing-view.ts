/*
 * Decides which amounts of an order a viewer gets to see, and in which shape.
 * buildOrderPricingView checks for earnings first, then for a carrier's price, and only after both
 * reads the fare into totals for internalView or customerView. Those two collect rows for extras
 * and fees, and withTransport turns what the rows leave of the total into the transport line.
 * Amounts are in cents, and null stands for a price that is not there. Nothing is kept between
 * calls.
 */
import { moneyToCents } from "#app/runtime";
import type { Money } from "#sdk/gen/common/v1/types_pb";
import { DispatchRowAction, type InternalOrderDispatchView } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { BookingProduct, type Order } from "#sdk/gen/orders/v1/order_pb";
import type { FleetFareBreakdown } from "#sdk/gen/pricing/v1/pricing_pb";
import { type SubcontractPriceView, subcontractPriceView } from "./buy-price";
import {
  carrierEngagementViewerRole,
  isEarningsKind,
  type OfferEarnings,
  type OfferEarningsKind,
  resolveOfferEarnings,
} from "./offer-earnings";
import type { CatalogExtra } from "./order-extras";
import {
  customerExtrasRows,
  internalAccessorialRows,
  type MoneyRow,
  type MoneyRowTexts,
  sumOfRows,
  tariffRouteCents,
} from "./order-money-rows";
import { carriesForeignOrder, isOrderOwnedBy } from "./order-ownership";
import {
  type DiscountLabelKey,
  discountLabelKey,
  exactCents,
  type OrderDiscount,
  orderDiscount,
} from "./price-breakdown";
import { currentPriorityFeeCents } from "./priority-fee";

export type OrderPricingInput = {
  order?: Order;
  /** What a carrier's offer pays, where the caller knows it already. */
  offerPrice?: OfferEarnings;
  /**
   * Decides more than the customer's view: without it no earnings are resolved from the order
   * either, and a special transport is treated as a carrier's order.
   */
  showCustomerFareSection: boolean;
  /**
   * Matters only where the order shows as a carrier's. Without it the amount is dropped and the
   * mode becomes "hidden".
   */
  canViewCarrierPrice: boolean;
  canViewInternalBilling: boolean;
  canInferPriorityFeeFromAggregate?: boolean;
  /**
   * Chooses the internal view over the customer's one, and makes a fare of 0 count as no price.
   */
  isInternalOrder: boolean;
  /** The fleet works with prices for its own drivers. */
  buyPriceVisible?: boolean;
  viewerOrganizationId?: string;
  /**
   * Reaching the limit is enough: with a maximum of 500, a fee of 500 already sets
   * priorityFeeAtMaximum.
   */
  maximumPriorityFeeCents: number;
  /** How the fleet's dispatchers see their own order. */
  internalOps?: Pick<InternalOrderDispatchView, "allowedActions" | "accessorials">;
  /** Names of the lines that no extra names. */
  labels: {
    transport: string;
    serviceFee: string;
    priorityFee: string;
    cargoInsurance: string;
    extras: string;
    discount: (key: DiscountLabelKey) => string;
  };
  catalogExtras?: readonly CatalogExtra[];
  locale: string;
};

/**
 * Common to every mode, so a caller can read these fields before it looks at the mode. Null and 0
 * differ: a customer's fare may be 0, while null means that there is no amount.
 */
type Totals = {
  baseFareCents: number | null;
  currency: string;
  currentPriorityFeeCents: number;
  internalPriceCents: number | null;
  priorityFeeAtMaximum: boolean;
  totalCents: number | null;
};

/** The money of an order that its viewer may see. Rows, where there are any, make up the total. */
export type OrderPricingView = Totals &
  (
    | { mode: "hidden" | "carrier" }
    | {
        mode: "earnings";
        kind: OfferEarningsKind;
        /** The earnings belong to this order, and so does its settlement. */
        carried: boolean;
      }
    | {
        mode: "internal";
        priceSource: "manual" | "fleet_tariff" | null;
        /** How the tariff came to the price; its lines stand before the rows. */
        fleetFareBreakdown: FleetFareBreakdown | null;
        priceBreakdownRows: MoneyRow[];
        buyPrice: SubcontractPriceView | null;
        canEditInternalPrice: boolean;
      }
    | {
        mode: "customer";
        /** From the transport to the discount, which stands last and below 0. */
        priceBreakdownRows: MoneyRow[];
        /**
         * Null unless the premium is above 0.
         */
        cargoInsurance: { declaredValueCents: number; premiumCents: number } | null;
        discount: OrderDiscount | null;
      }
  );

/**
 * The first branch that matches wins, so the order of the checks is part of the rule. A fleet's
 * own order with a privateCarrierPrice, for example, ends in the carrier branch and never reaches
 * internalView.
 */
export function buildOrderPricingView(input: OrderPricingInput): OrderPricingView {
  const { order, offerPrice, showCustomerFareSection: showsFare } = input;

  // An offer price from the caller takes precedence; the order is asked only without one.
  const ownEarnings = !offerPrice && showsFare && order ? resolveOfferEarnings(order, "fare") : undefined;
  // A result that is no earnings kind is dropped here, which leaves the decision to the branches
  // below.
  const earnings = offerPrice ?? (ownEarnings && isEarningsKind(ownEarnings) ? ownEarnings : undefined);
  if (earnings) {
    // Earnings handed in by the caller belong to an offer, so carried is true only for those
    // resolved from the order itself.
    return { mode: "earnings", kind: earnings.kind, carried: !offerPrice, ...onlyTotal(earnings.amount) };
  }

  const isCarrier = order && carrierEngagementViewerRole(order, input.viewerOrganizationId) === "carrier";
  const isUnseenSpecial = order?.bookingProduct === BookingProduct.SPECIAL_TRANSPORT && !showsFare;
  // Only carriers get to see what an order pays them.
  const isOffer = order?.offeredCarrierPrice && !isOrderOwnedBy(order, input.viewerOrganizationId);
  if (order && (order.privateCarrierPrice || isCarrier || isUnseenSpecial || isOffer)) {
    // A private price takes precedence over the one agreed in the engagement.
    const agreed = order.privateCarrierPrice ?? order.carrierEngagement?.agreedPrice;
    const price = isCarrier ? agreed : resolveOfferEarnings(order).amount;
    // A missing permission and a missing price end alike: no amount, mode "hidden" and a total of
    // null.
    const amount = input.canViewCarrierPrice ? price : undefined;
    return { mode: amount ? "carrier" : "hidden", ...onlyTotal(amount) };
  }

  // Computed only past the carrier branch, so the views returned above carry neither the base fare
  // nor the priority fee.
  const totals = fareTotals(input);
  if (input.isInternalOrder) {
    return input.canViewInternalBilling ? internalView(input, totals) : { mode: "hidden", ...totals };
  }
  // Whoever drives for somebody else has no business with that customer's price.
  const isForeign = order && carriesForeignOrder(order, input.viewerOrganizationId);
  // Without an order isForeign is undefined, so the customer view still comes out, with a total of
  // null.
  return showsFare && !isForeign ? customerView(input, totals) : { mode: "hidden", ...totals };
}

/**
 * Gives the earnings and carrier views the full set of fields with neutral values, since they have
 * no fare to split. The currency falls back to EUR.
 */
function onlyTotal(amount: Money | undefined): Totals {
  return {
    baseFareCents: null,
    currency: amount?.currency || "EUR",
    currentPriorityFeeCents: 0,
    internalPriceCents: null,
    priorityFeeAtMaximum: false,
    totalCents: amount ? moneyToCents(amount) : null,
  };
}

/**
 * A fare of 0 gives a customer's order a total of 0, but a fleet's order a total of null.
 * baseFareCents keeps the 0 in both cases.
 */
function fareTotals(input: OrderPricingInput): Totals {
  const { order, isInternalOrder } = input;
  const baseFareCents = order?.fareTotal ? moneyToCents(order.fareTotal) : null;
  // A fleet's order without a price has a fare of 0.
  const internalPriceCents = baseFareCents || null;
  const priorityFeeCents = currentPriorityFeeCents({
    extras: order?.extras ?? [],
    extrasTotalCents: order?.extrasTotalCents,
    inferFromAggregate: input.canInferPriorityFeeFromAggregate,
  });
  return {
    baseFareCents,
    currency: order?.fareTotal?.currency || "EUR",
    currentPriorityFeeCents: priorityFeeCents,
    internalPriceCents: isInternalOrder ? internalPriceCents : null,
    priorityFeeAtMaximum: priorityFeeCents >= input.maximumPriorityFeeCents,
    totalCents: isInternalOrder ? internalPriceCents : baseFareCents,
  };
}

const rowTexts = ({ catalogExtras, labels, locale }: OrderPricingInput): MoneyRowTexts => ({
  fallbackLabel: labels.extras,
  catalogExtras,
  locale,
});

/** Puts the transport before the other rows, as what they leave of the total; rows that exceed it explain nothing. */
function withTransport(rows: MoneyRow[], totalCents: number | null, label: string): MoneyRow[] {
  // With no total there is nothing to subtract from, so the rows stay as they are, without a
  // transport line.
  if (totalCents === null) return rows;
  // Negative rows count too: for a total of 5000 with rows of 300 and -500, the sum is -200 and
  // the transport becomes 5200.
  const amountCents = totalCents - sumOfRows(rows);
  // Rows of 1200 against a total of 1000 would leave -200, so the list comes back empty. It is
  // empty without rows as well, as a lone transport line would only repeat the total.
  return rows.length > 0 && amountCents >= 0 ? [{ key: "transport", label, amountCents }, ...rows] : [];
}

function internalView(input: OrderPricingInput, totals: Totals): OrderPricingView {
  const { order, internalOps, labels } = input;
  const texts = rowTexts(input);
  // The dispatchers' accessorials replace the order's own extras wherever internalOps is given,
  // even if they yield no rows.
  const extras = internalOps ? internalAccessorialRows(internalOps, order, texts) : customerExtrasRows(order, 0, texts);
  const source = order?.pricingSnapshot?.internalPriceSource;
  // A breakdown counts only while the tariff is the source of the price; with a manual price it is
  // ignored.
  const fare = source === "fleet_tariff" ? order?.pricingSnapshot?.fleetFareBreakdown : undefined;
  // The tariff's lines are shown only if they explain the price to the cent. A route of 4000 with
  // extras of 500 fits a total of 4500; at 4600 the breakdown is dropped and withTransport shows
  // 4100 for the transport.
  const isWholePrice = fare && tariffRouteCents(fare) + sumOfRows(extras) === totals.totalCents;
  // Without internalOps nobody has granted the action, so editing is off, for the buy price as
  // well.
  const canEditInternalPrice = internalOps?.allowedActions.includes(DispatchRowAction.EDIT_PRICE) ?? false;
  return {
    mode: "internal",
    ...totals,
    priceSource: source === "manual" || source === "fleet_tariff" ? source : null,
    fleetFareBreakdown: isWholePrice ? fare : null,
    priceBreakdownRows: isWholePrice ? extras : withTransport(extras, totals.totalCents, labels.transport),
    buyPrice: order
      ? subcontractPriceView({
          order,
          viewerOrganizationId: input.viewerOrganizationId,
          sell: { cents: totals.totalCents, currency: totals.currency },
          canEditPrice: canEditInternalPrice,
          visible: input.buyPriceVisible,
        })
      : null,
    canEditInternalPrice,
  };
}

function customerView(input: OrderPricingInput, totals: Totals): OrderPricingView {
  const { order, labels } = input;
  const priorityFeeCents = totals.currentPriorityFeeCents;
  // A premium that exactCents gives no value for counts as 0, which removes both its row and the
  // cargoInsurance entry.
  const premiumCents = exactCents(order?.cargoInsurance?.premiumCents) ?? 0;
  const discount = (order && orderDiscount(order)) ?? null;
  // The order here is the order on screen, with the discount last. Without a discount its amount
  // is -0, which the filter below drops like any other 0.
  const rows: MoneyRow[] = [
    ...customerExtrasRows(order, priorityFeeCents, rowTexts(input)),
    { key: "service-fee", label: labels.serviceFee, amountCents: moneyToCents(order?.pricingSnapshot?.customerFee) },
    { key: "cargo-insurance", label: labels.cargoInsurance, amountCents: premiumCents },
    { key: "priority-fee", label: labels.priorityFee, amountCents: priorityFeeCents },
    {
      key: "discount",
      label: labels.discount(discountLabelKey(discount ?? {})),
      amountCents: -(discount?.amountCents ?? 0),
    },
  ];
  // Rows of 0 have to go before withTransport runs. Otherwise an order without extras or fees
  // would still count as having rows and get a transport line that equals its total.
  return {
    mode: "customer",
    ...totals,
    priceBreakdownRows: withTransport(
      rows.filter(({ amountCents }) => amountCents !== 0),
      totals.totalCents,
      labels.transport,
    ),
    cargoInsurance:
      premiumCents > 0 ? { declaredValueCents: Number(order?.cargoInsurance?.declaredValueCents), premiumCents } : null,
    discount,
  };
}
