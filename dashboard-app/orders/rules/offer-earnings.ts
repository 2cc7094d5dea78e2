/*
 * Settles which amount may be shown for an order to the side that drives it, and on which side of
 * a handed-over order a viewer stands. resolveOfferEarnings tries the carrier prices first, then
 * the expected earnings, then the fare. Amounts pass isValidMoney or the stricter isFixedEurPrice
 * before they are returned, so a result with an amount can be shown as it is. Where nothing fits,
 * the result is "unavailable" without an amount.
 */
import type { Money } from "#sdk/gen/common/v1/types_pb";
import { BookingProduct, CarrierEngagementState, type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";

export type CarrierEngagementViewerRole = "contractor" | "carrier";

/** On which side of a handed-over order somebody stands: the fleet that hands it on, or the one that drives it. */
export function carrierEngagementViewerRole(
  order: Pick<Order, "organizationId" | "carrierEngagement">,
  viewerOrganizationId: string | undefined,
): CarrierEngagementViewerRole | undefined {
  const viewer = viewerOrganizationId?.trim();
  if (!viewer || !order.carrierEngagement) return undefined;
  // Comes before the carrier check, so an organization that is both owner and carrier counts as
  // contractor.
  if (viewer === order.organizationId) return "contractor";
  return viewer === order.carrierEngagement.carrierOrganizationId ? "carrier" : undefined;
}

/** Whether the order still lies with the carrier it was offered to. */
export const isOpenEngagement = (state: CarrierEngagementState | undefined): boolean =>
  state === CarrierEngagementState.OFFERED ||
  state === CarrierEngagementState.ACCEPTED ||
  state === CarrierEngagementState.DRIVER_ASSIGNED;

const MAX_FIXED_PRICE_CENTS = 100_000_000n;

/**
 * Zero passes. The upper bound is the largest integer that a Number holds exactly, so the cents
 * can be converted without loss.
 */
export const isValidMoney = (money: Money | undefined): money is Money =>
  money !== undefined &&
  money.amountCents >= 0n &&
  money.amountCents <= BigInt(Number.MAX_SAFE_INTEGER) &&
  money.currency.trim() !== "";

/**
 * The limit of 100_000_000 cents is 1,000,000 EUR and still passes; 0 cents and "eur" in small
 * letters do not.
 */
export const isFixedEurPrice = (money: Money | undefined): money is Money =>
  isValidMoney(money) &&
  money.currency === "EUR" &&
  money.amountCents > 0n &&
  money.amountCents <= MAX_FIXED_PRICE_CENTS;

export type EarningsKind = "expected" | "earned" | "fleetExpected" | "fleetEarned";
export type OfferEarnings =
  { kind: "fixed" | "agreed" | "fare" | EarningsKind; amount: Money } | { kind: "unavailable"; amount?: undefined };
export type OfferEarningsKind = OfferEarnings["kind"];

const earningsKinds: readonly string[] = [
  "expected",
  "earned",
  "fleetExpected",
  "fleetEarned",
] satisfies EarningsKind[];

export const isEarningsKind = (
  earnings: OfferEarnings,
): earnings is OfferEarnings & { kind: EarningsKind; amount: Money } =>
  earnings.kind !== "unavailable" && earningsKinds.includes(earnings.kind);

/** What an order is worth to whoever drives it. An offer never shows the customer's fare in its place. */
export function resolveOfferEarnings(order: Order, mode: "offer" | "fare" = "offer"): OfferEarnings {
  const { privateCarrierPrice, offeredCarrierPrice, expectedEarnings: expected } = order;
  const isSpecialTransport = order.bookingProduct === BookingProduct.SPECIAL_TRANSPORT;
  if (isSpecialTransport || privateCarrierPrice || offeredCarrierPrice) {
    // An agreed price beats an offered one. This branch never falls through to the fare: an
    // offered price of 0 cents without an agreed one ends as "unavailable".
    if (!privateCarrierPrice && isFixedEurPrice(offeredCarrierPrice)) {
      return { kind: "fixed", amount: offeredCarrierPrice };
    }
    return isValidMoney(privateCarrierPrice)
      ? { kind: "agreed", amount: privateCarrierPrice }
      : { kind: "unavailable" };
  }
  // Orders of FLEET_INTERNAL origin skip the expected earnings and reach the fare even in "offer"
  // mode.
  if (order.origin !== OrderOrigin.FLEET_INTERNAL) {
    if (expected?.payeeOrganizationId.trim() && isValidMoney(expected.amount)) {
      const { fleet, settled, amount } = expected;
      if (fleet) return { kind: settled ? "fleetEarned" : "fleetExpected", amount };
      return { kind: settled ? "earned" : "expected", amount };
    }
    if (mode === "offer") return { kind: "unavailable" };
  }
  return isValidMoney(order.fareTotal) ? { kind: "fare", amount: order.fareTotal } : { kind: "unavailable" };
}
