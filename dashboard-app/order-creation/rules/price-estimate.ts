/*
 * Turns an order being entered into a price request and decides whether the price that came back
 * still belongs to that order. The stops, vehicle and extras first become an estimate input, from
 * which both a fingerprint and the request are made. The answer is stored together with the
 * fingerprint it was asked with, and the state check later compares that with the fingerprint of
 * the order on the screen. Fingerprint and request must fill in missing values alike, or two
 * orders with different prices could pass for the same one.
 */
import { type Timestamp, timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { exactCents, normalizeDiscountKind } from "#app/orders";
import { byReason, platformNow, toIsoTimestamp } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";
import type { EstimateOrderPriceResponse } from "#sdk/gen/orders/v1/order_pb";
import { orderInsuranceMatches } from "./cargo-insurance";
import { selectedExtraLines } from "./extras-selection";
import type { OrderStop } from "./order-stop";
import type { PlaceOrderExtras } from "./place-order-extras";
import { isQuoteExpired, type QuoteSnapshot, quotedAmountCents, quoteTaxBreakdown } from "./quote";
import { requestCount } from "./request-texts";

type EstimatePlace = { address: string; latitude: number; longitude: number };

/** What the price of a customer's order hangs on. */
export type EstimateInput = {
  pickup: EstimatePlace;
  dropoff: EstimatePlace;
  waypoints: readonly EstimatePlace[];
  vehicleTypeId: string;
  /**
   * One line for each chosen option, so the same extraId may occur more than once.
   */
  extras: readonly { extraId: string; optionId?: string; quantity?: number }[];
  /**
   * Left out, it means "card", in the fingerprint as in the request.
   */
  paymentMethod?: string;
  billingMode?: string;
  /**
   * Text that Date.parse can read; anything else counts as no time given.
   */
  requestedServiceTime?: string;
  promoCode?: string;
  /**
   * Left out, it means "marketplace".
   */
  orderVisibility?: string;
  cargoInsuranceValueCents?: number;
};

/**
 * Compared with undefined and not by truthiness, because 0 is a real latitude and longitude.
 */
const toPlace = ({ address, latitude, longitude }: OrderStop): EstimatePlace | undefined =>
  latitude === undefined || longitude === undefined ? undefined : { address, latitude, longitude };

/** There is no price before both ends of the route are on the map and a vehicle is chosen. */
export function buildEstimateInput({
  stops,
  vehicleTypeId,
  extras,
  ...terms
}: Omit<EstimateInput, "pickup" | "dropoff" | "waypoints" | "vehicleTypeId" | "extras"> & {
  stops: readonly OrderStop[];
  vehicleTypeId: string | null | undefined;
  extras: PlaceOrderExtras;
}): EstimateInput | undefined {
  // Unknown places stay in the list as undefined, so that the first and last entries are still the
  // ends of the route. Filtering here would turn a middle stop into an end: with an unplaced
  // drop-off, the stop before it would be priced as the destination.
  const places = stops.map(toPlace);
  const [pickup] = places;
  // A single stop must not serve as both ends.
  const dropoff = places.length > 1 ? places.at(-1) : undefined;
  if (!pickup || !dropoff || !vehicleTypeId) return undefined;
  const waypoints = places.slice(1, -1).filter((place) => place !== undefined);
  return { pickup, dropoff, waypoints, vehicleTypeId, extras: selectedExtraLines(extras), ...terms };
}

/**
 * Used for fingerprint and request alike, so that both count an extra the same way.
 */
const wantedQuantity = (quantity: number | undefined) => requestCount(quantity, 1);
/**
 * Gives whole cents, never below 0: 199.9 becomes 199, while -5 and NaN become 0. BigInt, which
 * the request applies to the result, throws on fractions and NaN.
 */
const insuredCents = (cents = 0) => Math.max(Math.trunc(cents) || 0, 0);

/**
 * Brings different spellings of one moment to the same UTC text: "2027-03-01T11:00:00+01:00"
 * becomes "2027-03-01T10:00:00.000Z". Empty or unreadable text gives "".
 */
function serviceTime(text = ""): string {
  const time = Date.parse(text);
  return Number.isNaN(time) ? "" : new Date(time).toISOString();
}

/** A text that is the same for the same order. A price belongs to the text it was asked with. */
export function estimateInputFingerprint(input: EstimateInput | null | undefined): string | undefined {
  if (!input) return undefined;
  const place = ({ address, latitude, longitude }: EstimatePlace) => [address.trim(), latitude, longitude];
  const cargoInsuranceValueCents = insuredCents(input.cargoInsuranceValueCents);
  // The keys are written in a fixed order, since the texts are compared as they are. Extras are
  // sorted because their order does not matter to the price; waypoints keep theirs because it
  // makes the route. An insured value of 0 is left out, so it equals none.
  return JSON.stringify({
    pickup: place(input.pickup),
    dropoff: place(input.dropoff),
    waypoints: input.waypoints.map(place),
    vehicleTypeId: input.vehicleTypeId,
    extras: input.extras
      .map(({ extraId, optionId, quantity }) => [extraId, optionId ?? "", wantedQuantity(quantity)])
      .sort((a, b) => JSON.stringify(a).localeCompare(JSON.stringify(b))),
    paymentMethod: input.paymentMethod ?? "card",
    promoCode: input.promoCode?.trim() ?? "",
    orderVisibility: input.orderVisibility ?? "marketplace",
    billingMode: input.billingMode ?? "",
    requestedServiceTime: serviceTime(input.requestedServiceTime),
    ...(cargoInsuranceValueCents > 0 && { cargoInsuranceValueCents }),
  });
}

/**
 * Whatever is added here and can change the price belongs in the fingerprint too, otherwise an old
 * quote would still seem to fit the changed order.
 */
export function toEstimateRequest(input: EstimateInput) {
  const time = serviceTime(input.requestedServiceTime);
  return {
    pickup: input.pickup,
    dropoff: input.dropoff,
    waypoints: [...input.waypoints],
    vehicleTypeId: input.vehicleTypeId,
    extras: input.extras.map(({ extraId, optionId, quantity }) => ({
      extraId,
      optionId: optionId ?? "",
      quantity: wantedQuantity(quantity),
    })),
    includeLoadingEstimate: true,
    paymentMethod: input.paymentMethod ?? "card",
    promoCode: input.promoCode?.trim() ?? "",
    orderOrigin: "dashboard",
    orderVisibility: input.orderVisibility ?? "marketplace",
    billingMode: input.billingMode ?? "",
    ...(time && { requestedServiceTime: timestampFromMs(Date.parse(time)) satisfies Timestamp }),
    cargoInsuranceValueCents: BigInt(insuredCents(input.cargoInsuranceValueCents)),
  };
}

/** Keeps an answered price, with the order that it was asked for. */
export function toQuoteSnapshot(answer: EstimateOrderPriceResponse, inputFingerprint: string): QuoteSnapshot {
  // Protobuf amounts arrive as bigint; one that exactCents gives no number for is stored as 0.
  const cents = (value: bigint) => exactCents(value) ?? 0;
  const tax = quoteTaxBreakdown(answer.taxSummary);
  const discountTotalCents = cents(answer.discountTotalCents);
  // A kind without an amount is dropped, so that no discount is named where nothing was taken off.
  const discountKind = discountTotalCents > 0 ? normalizeDiscountKind(answer.discountKind) : undefined;
  // The timestamp field wins; the text field serves only when that gives nothing.
  const validUntil = toIsoTimestamp(answer.expiresAt) ?? answer.validUntil;
  const { waitingFreeMinutes, waitingTerms, cargoInsurance } = answer;
  const premiumCents = cents(cargoInsurance?.premiumCents ?? 0n);
  // Fields ending in Cents hold cents, but estimatedPrice and netPrice hold whole currency units:
  // 4990 becomes 49.9. Optional fields are left out instead of being set to undefined, and
  // insurance is kept only with a premium above 0.
  return {
    quoteId: answer.quoteId,
    inputFingerprint,
    estimatedPrice: (quotedAmountCents(answer) ?? 0) / 100,
    estimatedPriceCents: cents(answer.estimatedPriceCents),
    fareSubtotalCents: cents(answer.fareSubtotalCents),
    customerFeeCents: cents(answer.customerFeeCents),
    fareTotalCents: cents(answer.fareTotalCents),
    routeFareCents: cents(answer.routeFareCents),
    extrasTotalCents: cents(answer.extrasTotalCents),
    extraLines: answer.extraLines,
    discountTotalCents,
    ...(discountKind && { discountKind }),
    currency: answer.currency,
    distanceKm: answer.distanceKm,
    durationMin: answer.durationMin,
    ...(waitingFreeMinutes !== undefined && { waitingFreeMinutes }),
    ...(waitingTerms && { waitingTerms }),
    ...(validUntil && { validUntil }),
    ...(tax && { netPrice: tax.netCents / 100, taxRateBps: tax.taxRateBps }),
    ...(cargoInsurance &&
      premiumCents > 0 && {
        cargoInsurance: {
          declaredValueCents: cents(cargoInsurance.declaredValueCents),
          premiumCents,
          currency: cargoInsurance.currency || answer.currency,
        },
      }),
  };
}

/**
 * The quote can be reached only after checking for "ready", so an outdated price cannot be shown
 * by mistake.
 */
export type EstimateState =
  | { kind: "incomplete" | "loading" | "error" | "expired"; isReady: false }
  | { kind: "ready"; isReady: true; quote: QuoteSnapshot };

/** Whether the price on the screen is the price of the order on the screen. */
export function estimateState({
  hasInput,
  fingerprint,
  cargoInsuranceValueCents = 0,
  quote,
  isFetching,
  error,
  now = platformNow(),
}: {
  hasInput: boolean;
  /**
   * Belongs to the order as it is now, not to the one the quote was asked for.
   */
  fingerprint: string | undefined;
  cargoInsuranceValueCents?: number;
  quote: QuoteSnapshot | null | undefined;
  isFetching: boolean;
  error: unknown;
  now?: number;
}): EstimateState {
  const without = (kind: "incomplete" | "loading" | "error" | "expired") => ({ kind, isReady: false }) as const;
  // The order of these checks matters: a running request hides the error of the one before, and an
  // error hides a quote that is still held.
  if (!hasInput) return without("incomplete");
  if (isFetching) return without("loading");
  if (error) return without("error");
  // A held quote for another order or insured value counts as loading, not as ready. So does a
  // missing quote once the order has a fingerprint.
  if (quote?.inputFingerprint !== fingerprint || !orderInsuranceMatches(quote, cargoInsuranceValueCents)) {
    return without("loading");
  }
  if (!quote || isQuoteExpired(quote, now)) return without("expired");
  // Without an id there is nothing an order could refer to, so even a matching, unexpired price is
  // an error.
  return quote.quoteId.trim() ? { kind: "ready", isReady: true, quote } : without("error");
}

/**
 * The satisfies clause rejects keys that are not a RefusalReason, while "as const" keeps the exact
 * texts for the return type below.
 */
const ERROR_KEYS = {
  PRICING_INVALID_ARGUMENT: "invalidInput",
  PRICING_ROUTE_UNAVAILABLE: "routeUnavailable",
  PRICING_RATE_CARD_UNAVAILABLE: "vehicleUnavailable",
  PRICING_VEHICLE_UNSUPPORTED: "vehicleUnavailable",
  PRICING_SERVICE_UNAVAILABLE: "serviceUnavailable",
  PRICING_REPOSITORY_FAILED: "serviceUnavailable",
  PRICING_QUOTE_FAILED: "serviceUnavailable",
  PRICING_INTERNAL: "serviceUnavailable",
} as const satisfies Partial<Record<RefusalReason, string>>;

/** Why there is no price, as a text of the order form. */
export function estimateErrorKey(
  error: unknown,
): `estimateErrors.${(typeof ERROR_KEYS)[keyof typeof ERROR_KEYS] | "generic"}` {
  // A named reason says more than the status code, so it is looked up first.
  const known = byReason(error, ERROR_KEYS);
  if (known) return `estimateErrors.${known}`;
  // An ordinary Error is wrapped with the code Unknown and so ends as "generic".
  const { code } = ConnectError.from(error);
  const isDown = code === Code.Unavailable || code === Code.Internal;
  return isDown ? "estimateErrors.serviceUnavailable" : "estimateErrors.generic";
}
