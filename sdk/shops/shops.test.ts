/*
 * Tables of examples pin down how shop input becomes numbers, policies and decisions. Typed
 * amounts turn into whole cents and typed percentages into hundredths of a percent. Policies built
 * from such texts, or read back from storage, then decide what a quote costs the customer and the
 * merchant. The constants between the tables are starting points that rows spread into new
 * objects, so no row changes what another one sees.
 */
import { expect, it } from "vitest";
import {
  defaultExtraServiceModes,
  EXTRA_SERVICE_MODES,
  extraServiceModesFromMetadata,
  extraServicePolicyFromModes,
  isValidExtraServicePolicy,
  normalizeExtraServiceEntry,
} from "./extra-services";
import {
  buildShippingPricePolicy,
  evaluateQuoteAgainstPolicy,
  parseShippingPricePolicy,
} from "./shipping-price-policy";
import { readShopActivity } from "./shop-activity";
import { parseAdjustmentPercent, parseMoneyToCents } from "./shop-money";

// A comma or a point may mark the decimals, and "12,5" counts as 12.50, hence 1250 cents. A third
// decimal is refused rather than rounded, and so is a thousands separator. An empty optional field
// gives null for both the amount and the issue, so a null amount alone does not mean failure.
it.each([
  ["12,5", {}, 1250, null],
  [" 7 ", {}, 700, null],
  ["12.345", {}, null, "invalid_format"],
  ["1.234,50", {}, null, "invalid_format"],
  ["0", { positive: true }, null, "must_be_positive"],
  ["", { required: true }, null, "required"],
  ["", {}, null, null],
  ["99999999999999999", {}, null, "out_of_range"],
])("reads the amount %j with %j", (text, options, amountCents, issue) => {
  expect(parseMoneyToCents(text, options)).toEqual({ amountCents, issue });
});

// One percent is 100 here, so "-12,5" becomes -1250. Unlike an empty amount, an empty adjustment
// is 0 and not null. "100,01" would be 10001, just past the limit.
it.each([
  ["", 0, null],
  ["-12,5", -1250, null],
  ["10.555", null, "adjustment_invalid"],
  ["100,01", null, "adjustment_out_of_range"],
])("reads the adjustment %j", (text, adjustmentBps, issue) => {
  expect(parseAdjustmentPercent(text)).toEqual({ adjustmentBps, issue });
});

/**
 * The form as raw texts, with only the currency and the mode filled in. A row overrides just the
 * fields it is about.
 */
const typed = {
  pricingCurrency: "EUR",
  pricingMode: "live",
  liveAdjustmentPercent: "",
  fixedPrice: "",
  freeAboveSubtotal: "",
  carrierCostCeiling: "",
};
const euros = (amountCents: number) => ({ amountCents, currency: "EUR" });
/**
 * What `typed` becomes: the empty adjustment is 0, the two empty limits are null. It also serves
 * as the base for the stored policies and quotes below.
 */
const live = { version: 1, base: { kind: "live", adjustmentBps: 0 }, freeAboveSubtotal: null, maxCarrierCost: null };
const fixed = (amountCents: number) => ({ ...live, base: { kind: "fixed", price: euros(amountCents) } });

// The free mode is stored as a fixed price of 0 and needs a ceiling for the carrier's cost. Its
// threshold of "50" is dropped from the policy, yet "x" in the same field still fails, so the
// field is read in that mode too. Issues of a single amount carry the field's name before the
// reason.
it.each([
  [{}, live],
  [{ pricingCurrency: "XXX" }, "currency_unsupported"],
  [{ pricingMode: "" }, "pricing_method_required"],
  [{ freeAboveSubtotal: "0" }, "free_threshold.must_be_positive"],
  [{ pricingMode: "fixed" }, "fixed_price.required"],
  [{ pricingMode: "fixed", fixedPrice: "9,90" }, fixed(990)],
  [{ pricingMode: "free" }, "carrier_ceiling_required"],
  [
    { pricingMode: "free", freeAboveSubtotal: "50", carrierCostCeiling: "30" },
    { ...fixed(0), maxCarrierCost: euros(3000) },
  ],
  [{ pricingMode: "free", freeAboveSubtotal: "x", carrierCostCeiling: "30" }, "free_threshold.invalid_format"],
])("makes %j a policy", (inputs, expected) => {
  const { policy, issue } = buildShippingPricePolicy({ ...typed, ...inputs });
  expect(policy ?? issue).toEqual(expected);
});

// Each row spoils one part of a valid policy. A ceiling of 0 is refused, although a fixed price of
// 0 is what the free mode produces.
it.each([
  [{ ...live, version: 2 }, "invalid_policy"],
  [{ ...live, base: { kind: "other" } }, "invalid_policy"],
  [{ ...live, base: { kind: "live", adjustmentBps: 1.5 } }, "invalid_adjustment"],
  [{ ...live, maxCarrierCost: euros(0) }, "invalid_money"],
])("refuses the stored policy %j", (stored, issue) => {
  expect(parseShippingPricePolicy(stored)).toEqual({ policy: null, issue });
});

const cost = { currency: "EUR", carrierCostCents: 1200, merchandiseSubtotalCents: 5000 };
// At a price of 990 and a cost of 1200 the margin is -210 and the merchant adds 210; at a cost of
// 800 the margin is 190 and the contribution stays 0 instead of going negative. A subtotal equal
// to the threshold already ships free, but the extra charge of 300 remains. Without a subtotal the
// threshold cannot be decided, so the quote is not eligible. 2 ** 52 is still a safe integer by
// itself, yet it is refused.
it.each([
  [
    { ...cost, policy: fixed(990) },
    { reason: "fixed", merchantMarginCents: -210, merchantContributionCents: 210 },
  ],
  [
    { ...cost, carrierCostCents: 800, policy: fixed(990) },
    { merchantMarginCents: 190, merchantContributionCents: 0 },
  ],
  [
    { ...cost, policy: live },
    { reason: "live", customerChargeCents: 1200, maxCarrierCostCents: 1200 },
  ],
  [
    { ...cost, additionalCustomerChargeCents: 300, policy: { ...live, freeAboveSubtotal: euros(5000) } },
    { reason: "free_above_subtotal", customerChargeCents: 300 },
  ],
  [
    { ...cost, merchandiseSubtotalCents: null, policy: { ...live, freeAboveSubtotal: euros(5000) } },
    { eligible: false, reason: "subtotal_required" },
  ],
  [
    { ...cost, carrierCostCents: 1800, policy: { ...live, maxCarrierCost: euros(1500) } },
    { eligible: false, reason: "carrier_cost_exceeds_ceiling", maxCarrierCostCents: 1500 },
  ],
  [
    { ...cost, customerPriceBasisCents: 1300, policy: live },
    { eligible: false, reason: "invalid_input" },
  ],
  [
    { ...cost, currency: "CHF", policy: fixed(990) },
    { eligible: false, reason: "currency_mismatch" },
  ],
  [
    { ...cost, carrierCostCents: 2 ** 52, policy: live },
    { eligible: false, reason: "amount_overflow" },
  ],
])("prices %j", (quote, expected) => {
  // Only the fields a row names are compared, so a row can leave out the rest of the result.
  expect(evaluateQuoteAgainstPolicy(quote)).toMatchObject(expected);
});

it.each(EXTRA_SERVICE_MODES)("keeps the mode %s through a stored policy", (mode) => {
  // Only the straps differ from the defaults, so the final comparison also shows that the other
  // services come back unchanged.
  const modes = { ...defaultExtraServiceModes(), straps: mode };
  const extraServicePolicy = extraServicePolicyFromModes(modes);
  expect(isValidExtraServicePolicy(extraServicePolicy)).toBe(true);
  expect(extraServiceModesFromMetadata({ extraServicePolicy })).toEqual(modes);
});

it("takes contradictions out of a service and skips unknown ones", () => {
  const sent = { serviceKey: "straps", checkoutVisible: true, preselected: true, required: false, merchantOnly: false };
  expect(normalizeExtraServiceEntry({ ...sent, payer: "customer" })).toMatchObject({ preselected: false });
  // Reading is lenient where validation is strict: the null and the unknown key are skipped and
  // leave the defaults, while the same list fails as a policy.
  const services = [null, { ...sent, serviceKey: "magic" }];
  expect(extraServiceModesFromMetadata({ extraServicePolicy: { services } })).toEqual(defaultExtraServiceModes());
  expect(isValidExtraServicePolicy({ services })).toBe(false);
});

// The metadata holds numeric codes. Codes without a known name, such as 0 and 99 here, give null
// instead of an error.
it.each([
  [{ lastDeliveryStatus: 4, lastQuoteFailureReason: 25 }, "IN_TRANSIT", "CARRIER_COST_ABOVE_CAP"],
  [{ lastDeliveryStatus: 0, lastQuoteFailureReason: 99 }, null, null],
])("tells what last happened in a store from %j", (metadata, delivery, failure) => {
  expect(readShopActivity(metadata)).toEqual({ delivery, failure });
});
