/*
 * Checks the rules around a quoted price: what it costs, how long it holds, when its tax is shown,
 * and what a refusal means. The refusal tests build errors as the service would send them and feed
 * them to the readers for quotes and promo codes. The insurance tests follow a typed value from
 * parsing through premium and refusal to the formatting of the input field.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { QuoteTaxSummarySchema } from "#sdk/gen/orders/v1/order_pb";
import {
  applyCargoInsuranceRejection,
  cargoInsuranceIssue,
  cargoInsurancePremium,
  cargoInsurancePremiumCents,
  cargoInsuranceState,
  declaredInsuranceValueCents,
  formatInsuranceTyping,
  normalizeInsuranceInput,
  parseEuroAmountCents,
} from "./cargo-insurance";
import { isQuoteExpired, isQuoteUsable, quotedAmountCents, quoteTaxBreakdown } from "./quote";
import { quoteErrorKind, requiresRequote } from "./quote-errors";
import { type VoucherRejection, voucherRejection } from "./voucher-rejection";

// With an id, a fare of zero is a real price and hides the 900. With a blank id the zero means
// nothing is known, so the estimate counts. Negative amounts and 2 ** 53, which a number cannot
// hold reliably, are treated as absent.
it.each([
  [{ quoteId: "q", fareTotalCents: 0n, estimatedPriceCents: 900n }, 0],
  [{ quoteId: " ", fareTotalCents: 0n, estimatedPriceCents: 900n }, 900],
  [{ quoteId: "q", fareTotalCents: -1n, estimatedPriceCents: 900n }, 900],
  [{ fareTotalCents: 2n ** 53n }, undefined],
  [null, undefined],
])("quote %# costs %s", (quote, amount) => {
  expect(quotedAmountCents(quote)).toBe(amount);
});

// The quote ends one second after `now`; at that very instant it is already expired. A quote
// without any end counts as expired too.
it("counts a quote only until it runs out", () => {
  const now = Date.parse("2026-05-01T10:00:00Z");
  const quote = { quoteId: "q", fareTotalCents: 100, expiresAt: { seconds: BigInt(now / 1000 + 1), nanos: 0 } };
  expect([isQuoteUsable(quote, now), isQuoteUsable(quote, now + 1000)]).toEqual([true, false]);
  expect(isQuoteExpired({ validUntil: "2026-05-01T10:00:01Z" }, now)).toBe(false);
  expect(isQuoteExpired({ quoteId: "q" }, now)).toBe(true);
});

// 100 + 19 makes 119, so the tax is shown; with 20 the sum is off, and with another seller there
// is none to show.
it("shows tax only where it adds up", () => {
  const tax = { seller: 1, netCents: 100n, taxCents: 19n, grossCents: 119n, taxRateBps: 1900 };
  const read = (fields: object) => quoteTaxBreakdown(create(QuoteTaxSummarySchema, { ...tax, ...fields }))?.netCents;
  expect([read({}), read({ seller: 2 }), read({ taxCents: 20n })]).toEqual([100, undefined, undefined]);
});

/**
 * The reason travels in the error detail. The default message names no reason, so a match has to
 * come from the detail.
 */
const refusal = (reason: string, metadata = {}, message = "refused") =>
  new ConnectError(message, Code.FailedPrecondition, undefined, [
    { desc: ErrorInfoSchema, value: { reason, metadata, domain: "trovela" } },
  ]);

// Case and outer blanks of a reason do not matter, and a message that starts with the reason
// serves where there is no detail.
it.each([
  [refusal(" order_quote_expired "), "expired", true],
  [refusal("IDEMPOTENCY_KEY_REUSED"), "idempotency_key_reused", false],
  [new ConnectError("order_quote_not_found: q"), "not_found", true],
  [new Error("offline"), "unknown", false],
])("refusal %# is %s", (error, kind, asksAnew) => {
  expect([quoteErrorKind(error), requiresRequote(error)]).toEqual([kind, asksAnew]);
});

const voucher = (metadata: Record<string, string>) => refusal("ORDER_QUOTE_VOUCHER_UNAVAILABLE", metadata);

type VoucherCase = [ConnectError, VoucherRejection | undefined];

// A minimum that is not a plausible whole number of cents falls back to the general refusal. In
// the last row the detail outweighs the message, so the promo code is not blamed.
it.each<VoucherCase>([
  [
    voucher({ voucher_reason: "minimum_transport", minimum_cents: "2500" }),
    { kind: "minimum_transport", minimumCents: 2500 },
  ],
  ...["25.00", "-1", "0", "20000001", ""].map(
    (cents): VoucherCase => [
      voucher({ voucher_reason: "minimum_booking", minimum_cents: cents }),
      { kind: "unavailable" },
    ],
  ),
  [
    voucher({ voucher_reason: "account_type", account_type: "business" }),
    { kind: "account_type", accountType: "business" },
  ],
  [voucher({}), { kind: "unavailable" }],
  [new ConnectError("ORDER_QUOTE_VOUCHER_UNAVAILABLE"), { kind: "unavailable" }],
  [refusal("ORDER_QUOTE_EXPIRED", {}, "ORDER_QUOTE_VOUCHER_UNAVAILABLE"), undefined],
])("promo code refusal %# is understood", (error, rejection) => {
  expect(voucherRejection(error)).toEqual(rejection);
});

// A single separator before exactly three digits groups thousands: "1,234" is 1234 euros, "1,23"
// is 1.23. The last value would be 9007199254741000 cents, just above the largest safe integer.
it.each([
  ["1.234,50", 123450],
  ["€ 1’234.50", 123450],
  ["1,23", 123],
  ["1,234", 123400],
  ["12.5", 1250],
  ["1234.567", undefined],
  ["1.23.456", undefined],
  ["90071992547410", undefined],
])("a cargo value of %s means %s cents", (text, cents) => {
  expect(parseEuroAmountCents(text)).toBe(cents);
});

// The premium is half a percent, at least 790 cents: 1581 euros give 790.5, rounded up to 791,
// while 1000 euros would give only 500.
it.each([
  ["1581", 791],
  ["1000", 790],
  ["3.000", 1500],
  ["50000", 25000],
  ["50000.01", undefined],
  ["0", undefined],
  ["abc", undefined],
])("insuring %s euros costs %s cents", (value, premium) => {
  const state = cargoInsuranceState(value);
  expect(cargoInsurancePremiumCents(state)).toBe(premium);
  expect(declaredInsuranceValueCents(state) > 0).toBe(premium !== undefined);
});

it("does not declare a refused value again until it is typed anew", () => {
  expect(cargoInsurancePremium(5_000_001)).toEqual({ issue: "above_limit" });
  const refused = applyCargoInsuranceRejection(cargoInsuranceState("1.500"), "invalid", 150_000);
  expect([cargoInsuranceIssue(refused), declaredInsuranceValueCents(refused)]).toEqual(["invalid", 0]);
  // `toBe` asks for the same object: repeating a refusal must not produce a new state.
  expect(applyCargoInsuranceRejection(refused, "invalid", 150_000)).toBe(refused);
  expect(declaredInsuranceValueCents(cargoInsuranceState("1.500"))).toBe(150_000);
  const notOffered = applyCargoInsuranceRejection(cargoInsuranceState("900"), "not_offered", 90_000);
  expect([cargoInsuranceIssue(notOffered), declaredInsuranceValueCents(notOffered)]).toEqual([undefined, 0]);
});

// While typing, "1,2345" is regrouped to "12,345"; afterwards a text that is no valid amount stays
// as it was, so the user can still see it.
it.each([
  ["1,5", "1,5", "1.50"],
  ["1,2345", "12,345", "1,2345"],
  ["abc", "", "abc"],
  ["2500", "2,500", "2,500"],
])("writes %j as %j while it is typed and %j afterwards", (text, typing, left) => {
  expect([formatInsuranceTyping(text, "en"), normalizeInsuranceInput(text, "en")]).toEqual([typing, left]);
});

// The earlier text shows that a digit was deleted. Without it, the comma in "15,00" could pass for
// a decimal sign.
it.each([
  ["15,000", "15,00", "1,500"],
  ["1,234", "1,34", "134"],
  ["1,234.50", "1,234.5", "1,234.5"],
])("makes of %j after a deletion, %j, %j", (before, text, typing) => {
  expect(formatInsuranceTyping(text, "en", before)).toBe(typing);
});
