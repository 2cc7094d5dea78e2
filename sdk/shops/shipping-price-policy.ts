import {
  type AdjustmentIssue,
  isAdjustment,
  isCents,
  isShopCurrency,
  type MoneyIssue,
  parseAdjustmentPercent,
  parseMoneyToCents,
  parseShopMoney,
  type ShopMoney,
} from "./shop-money";

/** What a shop's customers pay for a delivery, given what it costs the merchant. */
export type ShippingPricePolicy = {
  version: 1;
  /** The live price, changed by hundredths of a percent, or a fixed one; free deliveries have the fixed price 0. */
  base: { kind: "live"; adjustmentBps: number } | { kind: "fixed"; price: ShopMoney };
  /** From this value of the basket on, the delivery is free. */
  freeAboveSubtotal: ShopMoney | null;
  /** The most that a delivery may cost the merchant. */
  maxCarrierCost: ShopMoney | null;
};

export type StoredPolicyIssue = "invalid_policy" | "invalid_adjustment" | "invalid_money" | "carrier_ceiling_required";

type PolicyField = "free_threshold" | "carrier_ceiling" | "fixed_price";
export type PolicyIssue =
  | "currency_unsupported"
  | "pricing_method_required"
  | "carrier_ceiling_required"
  | "invalid_policy"
  | AdjustmentIssue
  | `${PolicyField}.${MoneyIssue}`;

type Outcome<Issue> = { policy: ShippingPricePolicy; issue: null } | { policy: null; issue: Issue };

const refused = <const Issue extends string>(issue: Issue) => ({ policy: null, issue });

/** Deliveries that are always free leave the whole cost to the merchant, so he has to say how much he bears. */
const needsCarrierCeiling = ({ base }: Pick<ShippingPricePolicy, "base">) =>
  base.kind === "fixed" && base.price.amountCents === 0;

/** A policy as it is stored, rebuilt from what is known of it. */
export function parseShippingPricePolicy(value: unknown): Outcome<StoredPolicyIssue> {
  const record = recordOf(value);
  const stored = recordOf(record?.base);
  if (record?.version !== 1 || !stored) return refused("invalid_policy");

  let base: ShippingPricePolicy["base"];
  if (stored.kind === "live") {
    const { adjustmentBps } = stored;
    if (!isAdjustment(adjustmentBps)) return refused("invalid_adjustment");
    base = { kind: "live", adjustmentBps };
  } else if (stored.kind === "fixed") {
    const price = parseShopMoney(stored.price);
    if (!price) return refused("invalid_money");
    base = { kind: "fixed", price };
  } else return refused("invalid_policy");

  const [freeAboveSubtotal, maxCarrierCost] = [record.freeAboveSubtotal, record.maxCarrierCost].map(parseLimit);
  if (freeAboveSubtotal === undefined || maxCarrierCost === undefined) return refused("invalid_money");
  if (needsCarrierCeiling({ base }) && !maxCarrierCost) return refused("carrier_ceiling_required");
  return { policy: { version: 1, base, freeAboveSubtotal, maxCarrierCost }, issue: null };
}

const recordOf = (value: unknown) =>
  typeof value === "object" && value !== null ? (value as Record<string, unknown>) : null;

/** Null stands for no limit, undefined for what is none. */
function parseLimit(value: unknown): ShopMoney | null | undefined {
  if (value === null) return null;
  const money = parseShopMoney(value);
  return money && money.amountCents > 0 ? money : undefined;
}

export const PRICING_MODES = ["live", "fixed", "free"] as const;
export type PricingMode = (typeof PRICING_MODES)[number];

/** How a merchant types his policy. */
export type PricingInputs = {
  pricingCurrency: string;
  pricingMode: string;
  liveAdjustmentPercent: string;
  fixedPrice: string;
  freeAboveSubtotal: string;
  carrierCostCeiling: string;
};

/** Turns what was typed into a policy, or names the first thing that is wrong. */
export function buildShippingPricePolicy(inputs: PricingInputs): Outcome<PolicyIssue> {
  const { pricingCurrency: currency, pricingMode } = inputs;
  if (!isShopCurrency(currency)) return refused("currency_unsupported");
  const money = (amountCents: number | null) => (amountCents === null ? null : { amountCents, currency });

  const free = parseMoneyToCents(inputs.freeAboveSubtotal, { positive: true });
  if (free.issue) return refused(`free_threshold.${free.issue}`);
  const ceiling = parseMoneyToCents(inputs.carrierCostCeiling, { positive: true });
  if (ceiling.issue) return refused(`carrier_ceiling.${ceiling.issue}`);

  let base: ShippingPricePolicy["base"];
  if (pricingMode === "live") {
    const { adjustmentBps, issue } = parseAdjustmentPercent(inputs.liveAdjustmentPercent);
    if (issue || adjustmentBps === null) return refused(issue ?? "adjustment_invalid");
    base = { kind: "live", adjustmentBps };
  } else if (pricingMode === "fixed") {
    const { amountCents, issue } = parseMoneyToCents(inputs.fixedPrice, { required: true });
    if (issue || amountCents === null) return refused(`fixed_price.${issue ?? "required"}`);
    base = { kind: "fixed", price: { amountCents, currency } };
  } else if (pricingMode === "free") base = { kind: "fixed", price: { amountCents: 0, currency } };
  else return refused("pricing_method_required");

  const { policy, issue } = parseShippingPricePolicy({
    version: 1,
    base,
    freeAboveSubtotal: pricingMode === "free" ? null : money(free.amountCents),
    maxCarrierCost: money(ceiling.amountCents),
  });
  if (policy) return { policy, issue: null };
  return refused(issue === "carrier_ceiling_required" ? issue : "invalid_policy");
}

type QuoteInput = {
  currency: string;
  /** What the platform asks of the merchant. */
  carrierCostCents: number;
  /** The part of it that the live price goes by. */
  customerPriceBasisCents?: number;
  /** Extra services that the customer pays. */
  additionalCustomerChargeCents?: number;
  merchandiseSubtotalCents?: number | null;
  policy: unknown;
};

type IneligibleReason =
  | "invalid_input"
  | "carrier_ceiling_required"
  | "currency_mismatch"
  | "carrier_cost_exceeds_ceiling"
  | "subtotal_required"
  | "amount_overflow";

type QuoteBasis = { currency: string; carrierCostCents: number };

export type PolicyQuote = QuoteBasis &
  (
    | { eligible: false; reason: IneligibleReason; maxCarrierCostCents: number | null }
    | {
        eligible: true;
        reason: "live" | "fixed" | "free" | "free_above_subtotal";
        maxCarrierCostCents: number;
        customerChargeCents: number;
        /** What the merchant adds, and what he gains or loses. */
        merchantContributionCents: number;
        merchantMarginCents: number;
      }
  );

/**
 * What the customer of a shop pays for one delivery, and what that means for the merchant. For shops that ask for a
 * delivery's price at their checkout.
 * @public
 */
export function evaluateQuoteAgainstPolicy({
  currency,
  carrierCostCents,
  customerPriceBasisCents = carrierCostCents,
  additionalCustomerChargeCents = 0,
  merchandiseSubtotalCents,
  policy: stored,
}: QuoteInput): PolicyQuote {
  const basis = { currency, carrierCostCents };
  const ineligible = (reason: IneligibleReason, maxCarrierCostCents: number | null = null) =>
    ({ ...basis, eligible: false, reason, maxCarrierCostCents }) as const;

  const areCents = [carrierCostCents, customerPriceBasisCents, additionalCustomerChargeCents].every(isCents);
  if (!isShopCurrency(currency) || !areCents || customerPriceBasisCents > carrierCostCents) {
    return ineligible("invalid_input");
  }
  const { policy, issue } = parseShippingPricePolicy(stored);
  if (!policy) return ineligible(issue === "carrier_ceiling_required" ? issue : "invalid_input");

  const { base, freeAboveSubtotal, maxCarrierCost } = policy;
  const amounts = [base.kind === "fixed" ? base.price : null, freeAboveSubtotal, maxCarrierCost];
  if (amounts.some((amount) => amount && amount.currency !== currency)) {
    return ineligible("currency_mismatch", maxCarrierCost?.amountCents);
  }
  const ceiling = maxCarrierCost?.amountCents ?? carrierCostCents;
  if (carrierCostCents > ceiling) return ineligible("carrier_cost_exceeds_ceiling", ceiling);

  let charge = base.kind === "fixed" ? base.price.amountCents : adjusted(customerPriceBasisCents, base.adjustmentBps);
  if (!Number.isSafeInteger(charge)) return ineligible("amount_overflow", ceiling);
  let reason: Extract<PolicyQuote, { eligible: true }>["reason"] = charge === 0 ? "free" : base.kind;
  if (freeAboveSubtotal) {
    if (!isCents(merchandiseSubtotalCents)) return ineligible("subtotal_required", ceiling);
    if (merchandiseSubtotalCents >= freeAboveSubtotal.amountCents) {
      charge = 0;
      reason = "free_above_subtotal";
    }
  }
  const customerChargeCents = charge + additionalCustomerChargeCents;
  const merchantMarginCents = customerChargeCents - carrierCostCents;
  if (![customerChargeCents, merchantMarginCents].every(Number.isSafeInteger)) {
    return ineligible("amount_overflow", ceiling);
  }
  return {
    ...basis,
    eligible: true,
    reason,
    maxCarrierCostCents: ceiling,
    customerChargeCents,
    merchantContributionCents: Math.max(0, -merchantMarginCents),
    merchantMarginCents,
  };
}

/** Half a cent goes up. Beyond the numbers that are exact it is none. */
function adjusted(cents: number, adjustmentBps: number): number {
  const product = cents * (10_000 + adjustmentBps);
  return Number.isSafeInteger(product) ? Math.round(product / 10_000) : Number.NaN;
}
