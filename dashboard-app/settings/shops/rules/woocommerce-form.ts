/*
 * Converts a stored WooCommerce connection into the texts of its settings form and brings typed
 * prices into the same notation. Both directions write amounts through the same two helpers, so
 * equal amounts give equal text within one locale.
 */
import { localNumber } from "#sdk/locale";
import {
  centsToText,
  defaultExtraServiceModes,
  type ExtraServiceModes,
  extraServiceModesFromMetadata,
  type PricingInputs,
  type PricingMode,
  parseMoneyToCents,
  parseShippingPricePolicy,
  type WooCommerceConnection,
} from "#sdk/shops";

/** The settings of a store as a merchant types them. */
export type WooCommerceForm = PricingInputs & {
  storeUrl: string;
  /** Empty while none is chosen. */
  defaultVehicleTypeId: string;
  autoSyncOrders: boolean;
  requirePaidOrders: boolean;
  pricingMode: PricingMode;
  extraServiceModes: ExtraServiceModes;
};

/**
 * The extra service modes are left out here and requested anew for each new form.
 */
const NEW_STORE: Omit<WooCommerceForm, "extraServiceModes"> = {
  storeUrl: "",
  defaultVehicleTypeId: "",
  autoSyncOrders: true,
  requirePaidOrders: true,
  pricingMode: "live",
  pricingCurrency: "EUR",
  liveAdjustmentPercent: "0",
  fixedPrice: "",
  freeAboveSubtotal: "",
  carrierCostCeiling: "",
};

/** Numbers stand there as the language writes them. */
export function wooCommerceFormFromConnection(
  connection: WooCommerceConnection | null,
  locale: string,
): WooCommerceForm {
  if (!connection) return { ...NEW_STORE, extraServiceModes: defaultExtraServiceModes() };
  const { storeUrl, defaultVehicleTypeId, autoSyncOrders, requirePaidOrders, metadata } = connection;
  // Without a readable policy the form falls back to live pricing in EUR, an adjustment of 0 and
  // empty prices.
  const { policy } = parseShippingPricePolicy(metadata.storefrontPricingPolicy);
  const fixed = policy?.base.kind === "fixed" ? policy.base.price : null;
  const [free, ceiling] = [policy?.freeAboveSubtotal, policy?.maxCarrierCost];
  // An amount of 0 is still an object and is written as a number; only a missing one becomes empty
  // text.
  const priceOf = (money: { amountCents: number } | null | undefined) =>
    money ? localNumber(centsToText(money.amountCents), locale) : "";
  // Free delivery is stored as a fixed price of 0 cents, so 0 gives free and 490 gives fixed. The
  // currency is the first one found in the fixed price, the threshold and the ceiling. The
  // adjustment is stored in basis points: 250 becomes 2.5 percent.
  return {
    storeUrl,
    defaultVehicleTypeId: defaultVehicleTypeId ?? "",
    autoSyncOrders,
    requirePaidOrders,
    pricingMode: fixed ? (fixed.amountCents === 0 ? "free" : "fixed") : "live",
    pricingCurrency: fixed?.currency ?? free?.currency ?? ceiling?.currency ?? "EUR",
    liveAdjustmentPercent:
      policy?.base.kind === "live" ? localNumber(String(policy.base.adjustmentBps / 100), locale) : "0",
    fixedPrice: priceOf(fixed),
    freeAboveSubtotal: priceOf(free),
    carrierCostCeiling: priceOf(ceiling),
    extraServiceModes: extraServiceModesFromMetadata(metadata),
  };
}

/** With the prices written as a stored one is, so that the record shows whether they have arrived. */
export function withStoredPrices(form: WooCommerceForm, locale: string): WooCommerceForm {
  const stored = (text: string) => {
    const { amountCents } = parseMoneyToCents(text);
    // Text without a readable amount is returned as typed, so the merchant can still see and
    // correct it.
    return amountCents === null ? text : localNumber(centsToText(amountCents), locale);
  };
  // Only the three money fields are rewritten; the percentage stays as typed.
  return {
    ...form,
    fixedPrice: stored(form.fixedPrice),
    freeAboveSubtotal: stored(form.freeAboveSubtotal),
    carrierCostCeiling: stored(form.carrierCostCeiling),
  };
}
