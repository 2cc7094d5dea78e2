/*
 * Follows a fleet tariff price from the quote call to the request, and a typed price beside it.
 * Both are tied to a fingerprint of the order's input, so a changed route makes either one
 * unusable until it is asked for or looked at again. The remaining cases cover the fallback from
 * tariffs to typed prices and the rows that explain a fare. A fixed `now` makes expiry exact.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createRouterTransport } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { fetchInternalOrderQuote } from "../data/internal-order-quote";
import { fleetFareRows } from "./fleet-fare";
import {
  buildInternalPricing,
  effectiveInternalPricingMode,
  hasFleetTariffs,
  internalPriceProblem,
  internalQuoteFingerprint,
  internalQuoteStatus,
  resolveInternalPricingState,
} from "./internal-pricing";

const now = Date.parse("2026-05-01T10:00:00Z");
const place = (latitude: number) => ({ address: "", latitude, longitude: 7 });
const input = {
  vehicleTypeId: "van",
  pickup: place(50),
  stops: [],
  dropoff: place(51),
  extras: [{ extraId: "lift" }, { extraId: "helper", quantity: 2 }],
};
const fingerprint = internalQuoteFingerprint("fleet", input);

/**
 * Answers the quote call from an in-memory router, with a total of 1500, extras of 400 and one
 * second of validity. The fare is left to the caller so that the sum can be right or wrong.
 */
const quoteWith = (amounts: { fareCents: bigint }) =>
  fetchInternalOrderQuote(
    createRouterTransport(({ service }) => {
      service(OrderService, {
        quoteInternalOrder: () => ({
          quoteId: "q",
          currencyCode: "EUR",
          amountCents: 1500n,
          extrasTotalCents: 400n,
          validUntil: timestampFromDate(new Date(now + 1000)),
          ...amounts,
        }),
      });
    }),
    "fleet",
    input,
  );

it("binds a tariff price to the order that it was asked for", async () => {
  // The order in which extras were picked doesn't change the fingerprint, while moving the dropoff
  // does.
  expect(internalQuoteFingerprint("fleet", { ...input, extras: [...input.extras].reverse() })).toBe(fingerprint);
  expect(internalQuoteFingerprint("fleet", { ...input, dropoff: place(52) })).not.toBe(fingerprint);
  // 1000 plus 400 is 1400, not the stated 1500, so the quote is refused; a fare of 1100 adds up.
  await expect(quoteWith({ fareCents: 1000n })).rejects.toThrow("Invalid internal order quote");

  const quote = await quoteWith({ fareCents: 1100n });
  const query = { hasInput: true, isFetching: false, error: null, quote, inputFingerprint: fingerprint };
  // A quote is already expired at the very moment of `validUntil`. One for another fingerprint
  // counts as loading even though nothing is being fetched, and `NotFound` means that no tariff
  // fits, unlike other failures.
  expect([
    internalQuoteStatus({ ...query, now }),
    internalQuoteStatus({ ...query, now: now + 1000 }),
    internalQuoteStatus({ ...query, now, inputFingerprint: "other" }),
    internalQuoteStatus({ ...query, error: new ConnectError("", Code.NotFound) }),
    internalQuoteStatus({ ...query, error: new Error("offline") }),
    internalQuoteStatus({ ...query, hasInput: false }),
  ]).toEqual(["ready", "expired", "loading", "missing", "error", "incomplete"]);

  const pricing = { mode: "fleet_tariff", quote, inputFingerprint: fingerprint } as const;
  expect(buildInternalPricing({ ...pricing, now })).toEqual({ case: "fleetQuoteId", value: "q" });
  // Building the price checks the expiry again, so a quote that ran out after it was shown can't
  // be sent.
  expect(() => buildInternalPricing({ ...pricing, now: now + 1000 })).toThrow("stale_quote");
});

// A typed price survives a route change but isn't ready until reviewed. A price of 0 is ready in
// itself and becomes a problem only because cash is to be collected.
it.each([
  ["typed for this order", 12.5, fingerprint, true, undefined],
  ["typed for another route", 12.5, "other", false, "priceNeedsReview"],
  ["of nothing, which no driver can collect", 0, fingerprint, true, "priceMissing"],
  ["not typed yet", "", fingerprint, false, "priceMissing"],
] as const)("takes a price %s: %s", (_name, manualPrice, manualPriceFingerprint, ready, problem) => {
  const typed = { visible: true, mode: "manual", quote: null, inputFingerprint: fingerprint } as const;
  const state = resolveInternalPricingState({ ...typed, manualPrice, manualPriceFingerprint });
  const manualPriceNeedsReview = problem === "priceNeedsReview";
  expect(state).toEqual({ mode: "manual", quote: null, price: manualPrice, ready, manualPriceNeedsReview });
  // The missing tariff quote must not matter here, since the mode is manual.
  const cashProblem = internalPriceProblem({ ...state, status: "missing" }, true);
  expect(cashProblem).toBe(problem && `internalAssignment.${problem}`);
});

it("waits for the tariffs before it gives them up", () => {
  // Undefined stands for not loaded yet and keeps the tariff mode. Only a known count of 0 or a
  // disabled module switches to manual.
  const mode = (moduleEnabled?: boolean, tariffCount?: number) =>
    effectiveInternalPricingMode("fleet_tariff", hasFleetTariffs({ moduleEnabled, tariffCount }));
  expect([mode(), mode(true), mode(true, 1), mode(true, 0), mode(false)]).toEqual([
    "fleet_tariff",
    "fleet_tariff",
    "fleet_tariff",
    "manual",
    "manual",
  ]);
});

it("says how a tariff makes up the price", () => {
  // Base 500 and distance 300 (2.5 km at 120) make 800. The minimum of 1000 applies, so its row
  // shows the 200 that were added, not the minimum itself.
  const fare = {
    baseFareCents: 500,
    distanceLines: [{ distanceMeters: 2500, pricePerKmCents: 120, amountCents: 300 }],
    minFareCents: 1000,
    minFareApplied: true,
  };
  const labels = {
    baseFare: "Base",
    distance: ({ km, price }: { km: string; price: string }) => `${km} km × ${price}`,
    minimumFare: "Minimum",
    extra: "Extra",
    priorityFee: "Priority",
  };
  const rows = fleetFareRows(fare, { currency: "EUR", locale: "en", labels });
  expect(rows.map(({ label, amount }) => `${label} ${amount}`)).toEqual([
    "Base €5.00",
    "2.5 km × €1.20 €3.00",
    "Minimum +€2.00",
  ]);
});
