/*
 * Works out what a customer pays the platform for a transport, holds that price for a short while
 * and lets one order spend it. quoteOrder adds up fare, extras, fee and premium, takes off one
 * discount, and stores the quote, its request and the id of any earned voucher it used under the
 * quote id. spendQuote checks the order against these records before it redeems the voucher, and
 * returnVoucher undoes the redemption when an order is cancelled. The request has to be stored as
 * well, because the quote itself does not name the promo code.
 */
import { randomUUID } from "node:crypto";
import { create, equals } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import type { Location } from "#sdk/gen/common/v1/types_pb";
import {
  type CreateOrderRequest,
  type EstimateOrderPriceRequest,
  type EstimateOrderPriceResponse,
  EstimateOrderPriceResponseSchema,
  type Order,
  QuoteTaxSeller,
  SelectedExtraSchema,
  WaitingTermsSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { routeLength } from "../geo/route-length";
import { smaller, TAX_BPS } from "../orders/order-money";
import { routeKey } from "../orders/order-route";
import { refusal } from "../rpc/refusal";
import { insurancePremium } from "./cargo-insurance";
import { fareFor, priceExtras, sumOf } from "./fare";
import { PLATFORM_TARIFF_OWNER } from "./tariff-owner";
import { bestEarnedVoucher, discountOf, findVoucher } from "./vouchers";

const QUOTE_MINUTES = 15;
/** What customers pay the platform on top of the fare, in hundredths of a percent. */
const CUSTOMER_FEE_BPS = 400n;

/**
 * Adding 5,000 before the division rounds to the nearest cent, since bigint division cuts off the
 * rest. A fare of 4,513 cents gives 180.52 and so a fee of 181; without the addition it would be
 * 180. Extras do not raise the fee.
 */
export const customerFeeOf = (routeFareCents: bigint): bigint => (routeFareCents * CUSTOMER_FEE_BPS + 5_000n) / 10_000n;

/**
 * Each quote carries these terms, and its separate waitingFreeMinutes field is read from here too,
 * so the two cannot drift apart. The fee limit equals ten blocks of 900 cents.
 */
export const WAITING_TERMS = create(WaitingTermsSchema, {
  freeMinutes: 15,
  blockMinutes: 15,
  blockPriceCents: 900n,
  maxFeeCents: 9000n,
  loadingBlockPriceCents: 1200n,
  currency: "EUR",
});

/** A price that the platform keeps to for a quarter of an hour. */
export function quoteOrder(
  backend: Backend,
  caller: Caller | undefined,
  request: EstimateOrderPriceRequest,
): EstimateOrderPriceResponse {
  const { store, clock } = backend;
  const places = [request.pickup, ...request.waypoints, request.dropoff];
  // Protobuf numbers that were never set read as 0, so a place at 0/0 counts as one without a
  // position. Refusing it here keeps a bogus distance out of the fare.
  if (places.some((place) => !place || (place.latitude === 0 && place.longitude === 0))) {
    throw refusal(Code.InvalidArgument, "PRICING_INVALID_ARGUMENT", "every stop needs a position");
  }
  const tariff = store.fleetTariffs.get(`${PLATFORM_TARIFF_OWNER}/${request.vehicleTypeId}`);
  // Both are needed: a vehicle type that has been switched off gets no price even if its tariff is
  // still stored.
  if (!store.vehicleTypes.get(request.vehicleTypeId)?.active || !tariff) {
    throw refusal(Code.FailedPrecondition, "PRICING_VEHICLE_UNSUPPORTED", "this vehicle type has no price");
  }

  const { distanceMeters, durationSeconds } = routeLength(places as Location[]);
  const routeFareCents = fareFor(tariff, distanceMeters).cents;
  const extraLines = priceExtras(request.extras, store.vehicleExtras.list(request.vehicleTypeId));
  const extrasTotalCents = sumOf(extraLines);
  // This subtotal is what discounts are measured against; the customer fee and the insurance
  // premium stay outside it.
  const fareSubtotalCents = routeFareCents + extrasTotalCents;
  const customerFeeCents = customerFeeOf(routeFareCents);
  const premiumCents = insurancePremium(request.cargoInsuranceValueCents);
  // A code never makes it dearer: what the customer has earned counts by itself, unless the code takes off as much.
  const codeCents = discountOf(backend, caller, request.promoCode, fareSubtotalCents);
  // The code has been checked by now, and one that does not count has already ended the call, even
  // where an earned voucher would have taken off more.
  const best = bestEarnedVoucher(backend, caller, fareSubtotalCents);
  // Limited to the subtotal: an earned voucher of 5,000 cents takes only 3,000 off a subtotal of
  // 3,000, and the fee and premium remain payable.
  const earnedCents = smaller(best?.amountCents ?? 0n, fareSubtotalCents);
  const earned = earnedCents > codeCents ? best : undefined;
  const discountTotalCents = earned ? earnedCents : codeCents;
  // A fare of 4,500 with extras of 500, a fee of 180, a premium of 790 and a discount of 1,000
  // comes to 4,970 cents.
  const fareTotalCents = fareSubtotalCents + customerFeeCents + premiumCents - discountTotalCents;
  // The total already contains the tax, so the net is calculated back out of it and rounded down.
  // The tax is then the difference, which makes net and tax add up to the total to the cent.
  const netCents = (fareTotalCents * 10_000n) / (10_000n + TAX_BPS);
  const expiresAt = new Date(clock.now().getTime() + QUOTE_MINUTES * 60_000);

  const quote = create(EstimateOrderPriceResponseSchema, {
    quoteId: randomUUID(),
    estimatedPrice: Number(fareTotalCents) / 100,
    estimatedPriceCents: fareTotalCents,
    fareSubtotalCents,
    customerFeeCents,
    fareTotalCents,
    routeFareCents,
    extrasTotalCents,
    extraLines,
    discountTotalCents,
    discountKind: earned ? "voucher" : discountTotalCents > 0n ? "voucher_code" : "",
    currency: "EUR",
    distanceKm: distanceMeters / 1000,
    durationMin: durationSeconds / 60,
    expiresAt: timestampFromDate(expiresAt),
    validUntil: expiresAt.toISOString(),
    taxSummary: {
      seller: QuoteTaxSeller.PLATFORM,
      netCents,
      taxCents: fareTotalCents - netCents,
      grossCents: fareTotalCents,
      taxRateBps: Number(TAX_BPS),
    },
    waitingFreeMinutes: WAITING_TERMS.freeMinutes,
    waitingTerms: WAITING_TERMS,
    cargoInsurance:
      premiumCents > 0n
        ? { declaredValueCents: request.cargoInsuranceValueCents, premiumCents, currency: "EUR" }
        : undefined,
  });
  const owner = caller?.organizationId ?? "";
  store.quoteRequests.put(quote.quoteId, request, owner);
  // The voucher is only noted here, not redeemed, so several open quotes may name the same one.
  // The first of them to be spent gets it, and spendQuote refuses the others.
  if (earned) store.values.set(earnedKey(quote.quoteId), earned.id);
  return store.quotes.put(quote.quoteId, quote, owner);
}

/** The reviewed quote of a new order, spent by it. Refuses one that has run out or belongs to another transport. */
export function spendQuote(
  backend: Backend,
  caller: Caller,
  order: CreateOrderRequest,
  orderId: string,
): EstimateOrderPriceResponse {
  const { store, clock } = backend;
  const quote = store.quotes.get(order.quoteId);
  const request = store.quoteRequests.get(order.quoteId);
  // The request is required along with the quote, since the checks below and the promo code both
  // depend on it.
  if (!quote || !request || store.quotes.ownerOf(order.quoteId) !== caller.organizationId) {
    throw refusal(Code.NotFound, "ORDER_QUOTE_NOT_FOUND", "the quote does not exist");
  }
  const spentKey = `spent-quote/${order.quoteId}`;
  if (store.values.has(spentKey)) {
    throw refusal(Code.FailedPrecondition, "ORDER_QUOTE_ALREADY_USED", "the quote belongs to another order");
  }
  if (!quote.expiresAt || timestampDate(quote.expiresAt) <= clock.now()) {
    throw refusal(Code.FailedPrecondition, "ORDER_QUOTE_EXPIRED", "the quote has run out");
  }
  if (!isSameTransport(request, order)) {
    throw refusal(Code.FailedPrecondition, "ORDER_QUOTE_MISMATCH", "the quote was made for another transport");
  }
  // Kept apart from isSameTransport so that the client learns from the error code that only the
  // insured value differs.
  if (request.cargoInsuranceValueCents !== order.cargoInsuranceValueCents) {
    throw refusal(Code.FailedPrecondition, "CARGO_INSURANCE_QUOTE_MISMATCH", "the quote insures another value");
  }
  const { earned, voucher } = vouchersOf(backend, order.quoteId);
  // Another order may have redeemed the voucher after this quote was made. The order is then
  // refused, because without the discount the promised price would no longer hold.
  if (earned && earned.status !== "available") {
    throw refusal(Code.FailedPrecondition, "ORDER_QUOTE_VOUCHER_UNAVAILABLE", "the voucher was spent since", {
      voucher_reason: "exhausted",
    });
  }
  // From here on the records change. Every refusal lies above, so a failed attempt uses up neither
  // the voucher nor the quote.
  if (earned) earned.status = "redeemed";
  // Codes are counted when an order is placed and not when a quote is made, so abandoned quotes do
  // not eat into the limit that voucherProblem checks.
  if (voucher) voucher.redemptionCount += 1;
  store.values.set(spentKey, orderId);
  return quote;
}

/** A cancelled order gives back the voucher that it has spent. */
export function returnVoucher(backend: Backend, { pricingSnapshot }: Order): void {
  // Looks up the same voucher that spendQuote used. The spent mark is left in place, so the quote
  // of a cancelled order cannot be used again. Each call takes one redemption off a code, so it
  // belongs to one cancellation only.
  const { earned, voucher } = vouchersOf(backend, pricingSnapshot?.quoteId ?? "");
  if (earned?.status === "redeemed") earned.status = "available";
  if (voucher) voucher.redemptionCount -= 1;
}

/** What has made a quote cheaper: a voucher that the customer had earned, or else his code. */
function vouchersOf(backend: Backend, quoteId: string) {
  const { store } = backend;
  // A noted earned voucher decides the matter: a code that the request also carried took nothing
  // off, so it must not be counted.
  const earned = store.missionRewards.get(String(store.values.get(earnedKey(quoteId)) ?? ""));
  return earned ? { earned } : { voucher: findVoucher(backend, store.quoteRequests.get(quoteId)?.promoCode ?? "") };
}

/**
 * The prefix keeps these entries apart from the spent marks, which lie in the same values store
 * under the same quote id.
 */
const earnedKey = (quoteId: string) => `quote-voucher/${quoteId}`;

/**
 * Extras may be listed in a different order, but their number must agree and each quoted one needs
 * an equal in the order, compared field by field. The route is compared through routeKey, from
 * pickup to drop-off.
 */
function isSameTransport(quoted: EstimateOrderPriceRequest, order: CreateOrderRequest): boolean {
  return (
    quoted.vehicleTypeId === order.vehicleTypeId &&
    routeKey([quoted.pickup, ...quoted.waypoints, quoted.dropoff]) ===
      routeKey([order.pickup, ...order.stops, order.dropoff]) &&
    quoted.extras.length === order.extras.length &&
    quoted.extras.every((extra) => order.extras.some((other) => equals(SelectedExtraSchema, extra, other)))
  );
}
