/*
 * Follows an order's price from input to display: stops and extras become an estimate input, the
 * input becomes a comparison text and a request, an answer becomes a stored quote, and quote and
 * order together give the state to show. The fixtures build on each other: the quote carries the
 * fingerprint of the shared input, and the state cases override parts of a settled state around
 * that quote. The clock is a fixed moment passed in, so the expiry cases do not depend on the day
 * of the run.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { EstimateOrderPriceResponseSchema } from "#sdk/gen/orders/v1/order_pb";
import type { OrderStop } from "./order-stop";
import { emptyPlaceOrderExtras, extrasSelectionFromList } from "./place-order-extras";
import {
  buildEstimateInput,
  type EstimateInput,
  estimateErrorKey,
  estimateInputFingerprint,
  estimateState,
  toEstimateRequest,
  toQuoteSnapshot,
} from "./price-estimate";

const NOW = Date.parse("2027-03-01T10:00:00Z");
/**
 * Without a latitude the stop gets no longitude either, so it counts as a place that is not on the
 * map yet.
 */
const stop = (type: OrderStop["type"], latitude?: number): OrderStop => ({
  id: `${type}-${latitude}`,
  type,
  address: " Lindenallee 12, Köln ",
  ...(latitude !== undefined && { latitude, longitude: 7 }),
});
const input: EstimateInput = {
  pickup: { address: "A", latitude: 50.9, longitude: 7 },
  dropoff: { address: "B", latitude: 51, longitude: 7 },
  waypoints: [],
  vehicleTypeId: "van",
  extras: [{ extraId: "lift" }, { extraId: "help", quantity: 2 }],
};

it("prices a route whose ends are known and leaves out stops that are not", () => {
  const order = { vehicleTypeId: "van", extras: emptyPlaceOrderExtras() };
  const stops = [stop("pickup", 50.9), stop("stop"), stop("stop", 50.95), stop("dropoff", 51)];
  // Four stops give one waypoint: the first and the last are the ends, and of the two between them
  // the one without coordinates drops out.
  expect(buildEstimateInput({ ...order, stops })?.waypoints).toHaveLength(1);
  // An end without coordinates cannot be left out like a waypoint, so there is no input at all.
  expect(buildEstimateInput({ ...order, stops: [stop("pickup", 50.9), stop("dropoff")] })).toBeUndefined();
  expect(buildEstimateInput({ ...order, stops, vehicleTypeId: null })).toBeUndefined();
  const extras = extrasSelectionFromList([{ extraId: "lift", optionIds: ["big", "small"] }]);
  // One extra with two options is priced as two lines.
  expect(buildEstimateInput({ ...order, stops, extras })?.extras).toHaveLength(2);
});

// The text must stay the same where a value left out and its default mean the same, such as no
// payment method and "card".
it.each([
  { name: "the order of the extras", change: { extras: input.extras.toReversed() }, isSame: true },
  { name: "blanks around a promo code", change: { promoCode: "  " }, isSame: true },
  { name: "a cargo value of 0", change: { cargoInsuranceValueCents: 0 }, isSame: true },
  { name: "what is asked without saying so", change: { paymentMethod: "card", billingMode: "" }, isSame: true },
  { name: "a promo code", change: { promoCode: "RHEIN10" }, isSame: false },
  { name: "a quantity", change: { extras: [{ extraId: "lift" }, { extraId: "help" }] }, isSame: false },
  { name: "the time", change: { requestedServiceTime: "2027-03-01T10:00:00Z" }, isSame: false },
])("asks a new price after changing $name: not $isSame", ({ change, isSame }) => {
  const changed = { ...input, ...change };
  expect(estimateInputFingerprint(changed) === estimateInputFingerprint(input)).toBe(isSame);
  if (isSame) expect(toEstimateRequest(changed).promoCode).toBe("");
});

const fingerprint = estimateInputFingerprint(input) ?? "";
/**
 * Net 4193 and tax 797 add up to the gross 4990 cents. No discount total is set, so it keeps the
 * protobuf default of 0 although a kind is given.
 */
const answer = create(EstimateOrderPriceResponseSchema, {
  quoteId: "q1",
  fareTotalCents: 4990n,
  routeFareCents: 4000n,
  discountKind: "voucher",
  currency: "EUR",
  validUntil: "2027-03-01T10:15:00Z",
  taxSummary: { seller: 1, netCents: 4193n, taxCents: 797n, grossCents: 4990n, taxRateBps: 1900 },
});
const quote = toQuoteSnapshot(answer, fingerprint);

it("keeps what a price says about itself", () => {
  expect(quote).toMatchObject({ estimatedPrice: 49.9, netPrice: 41.93, taxRateBps: 1900 });
  // Nothing is taken off, whatever the kind.
  expect(quote).not.toHaveProperty("discountKind");
});

/**
 * A quote for this very order, 15 minutes before it runs out. Unchanged, it is ready.
 */
const settled = { hasInput: true, fingerprint, quote, isFetching: false, error: null, now: NOW };

// An old error must not show while a new price is under way. At 15 minutes past NOW the clock
// stands exactly on validUntil, 10:15, and that moment already counts as expired.
it.each([
  { name: "the price of this order", change: {}, kind: "ready" },
  { name: "no route yet", change: { hasInput: false }, kind: "incomplete" },
  { name: "a price under way", change: { isFetching: true, error: "old" }, kind: "loading" },
  { name: "a failure", change: { error: new Error() }, kind: "error" },
  { name: "the price of another order", change: { fingerprint: "other" }, kind: "loading" },
  { name: "a price without the insurance", change: { cargoInsuranceValueCents: 50_000 }, kind: "loading" },
  { name: "a price that ran out", change: { now: NOW + 15 * 60_000 }, kind: "expired" },
  { name: "a price without an end", change: { quote: { ...quote, validUntil: "" } }, kind: "expired" },
  { name: "a price without an id", change: { quote: { ...quote, quoteId: " " } }, kind: "error" },
])("$name is $kind", ({ change, kind }) => {
  expect(estimateState({ ...settled, ...change }).kind).toBe(kind);
});

// The first message names two reasons: the earlier one wins, even in lower case, and it also beats
// the code Internal, which alone would give serviceUnavailable.
it.each([
  [new ConnectError("pricing_invalid_argument after PRICING_INTERNAL", Code.Internal), "invalidInput"],
  [new ConnectError("PRICING_VEHICLE_UNSUPPORTED: none", Code.FailedPrecondition), "vehicleUnavailable"],
  [new ConnectError("away", Code.Unavailable), "serviceUnavailable"],
  [new Error("other"), "generic"],
])("explains %s", (error, key) => {
  expect(estimateErrorKey(error)).toBe(`estimateErrors.${key}`);
});
