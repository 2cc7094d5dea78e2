/** The extra services that a shop can offer with a delivery, in the order in which they are shown. */
export const SHOP_EXTRA_SERVICES = [
  "loading_help",
  "second_person",
  "carry_upstairs",
  "straps",
  "neutral_delivery",
] as const;
export type ShopExtraService = (typeof SHOP_EXTRA_SERVICES)[number];

/** How the shop's checkout treats one service. */
export type ExtraServiceEntry = {
  serviceKey: string;
  checkoutVisible: boolean;
  preselected: boolean;
  required: boolean;
  merchantOnly: boolean;
  payer: "customer" | "merchant";
};
export type ExtraServicePolicy = { services: ExtraServiceEntry[] };

/**
 * Positional, so the four flags are easily swapped without a type error; their order is that of
 * the returned object.
 */
const entry = (
  checkoutVisible: boolean,
  preselected: boolean,
  required: boolean,
  merchantOnly: boolean,
  payer: ExtraServiceEntry["payer"],
) => ({ checkoutVisible, preselected, required, merchantOnly, payer });

/**
 * Each row is already free of contradictions: normalizeExtraServiceEntry leaves it unchanged,
 * isValidEntry accepts it and modeOf leads back to its key. A new or changed row has to keep all
 * three true, or a saved mode reads back as another.
 */
const MODES = {
  off: entry(false, false, false, false, "merchant"),
  optional_customer: entry(true, false, false, false, "customer"),
  required_customer: entry(true, true, true, false, "customer"),
  optional_merchant: entry(true, false, false, false, "merchant"),
  optional_merchant_preselected: entry(true, true, false, false, "merchant"),
  included_merchant: entry(true, true, true, false, "merchant"),
  merchant_only: entry(false, true, true, true, "merchant"),
} as const;

export type ExtraServiceMode = keyof typeof MODES;
export const EXTRA_SERVICE_MODES = Object.keys(MODES) as ExtraServiceMode[];
export type ExtraServiceModes = Record<ShopExtraService, ExtraServiceMode>;

/**
 * Builds a new object on each call, which extraServiceModesFromMetadata relies on when it
 * overwrites single modes.
 */
export const defaultExtraServiceModes = (): ExtraServiceModes =>
  Object.fromEntries(SHOP_EXTRA_SERVICES.map((key) => [key, "off"])) as ExtraServiceModes;

/** The same entry without contradictions: nobody is asked to choose what he does not see, or what is required. */
export function normalizeExtraServiceEntry(sent: ExtraServiceEntry): ExtraServiceEntry {
  const { serviceKey, merchantOnly } = sent;
  // The order matters, as each value builds on those before it. Merchant-only forces required,
  // hidden and paid by the merchant; otherwise required forces visible. A hidden, optional entry
  // sent as preselected with payer "customer" ends up not preselected with payer "merchant", the
  // same as "off".
  const required = merchantOnly || sent.required;
  const checkoutVisible = !merchantOnly && (required || sent.checkoutVisible);
  const payer = checkoutVisible && sent.payer !== "merchant" ? "customer" : "merchant";
  // An optional service may start ticked only where the merchant pays, so a customer is not
  // charged for something he did not pick.
  const preselected = required || (checkoutVisible && payer === "merchant" && sent.preselected);
  return { serviceKey, checkoutVisible, preselected, required, merchantOnly, payer };
}

/**
 * Walks the fixed list rather than the keys of modes, so the policy has one entry per service in
 * display order, as isValidExtraServicePolicy demands.
 */
export const extraServicePolicyFromModes = (modes: ExtraServiceModes): ExtraServicePolicy => ({
  services: SHOP_EXTRA_SERVICES.map((serviceKey) =>
    normalizeExtraServiceEntry({ serviceKey, ...MODES[modes[serviceKey]] }),
  ),
});

const isService = (key: unknown): key is ShopExtraService => SHOP_EXTRA_SERVICES.some((known) => known === key);

/** The modes of a stored policy. What is not known there keeps its usual one. */
export function extraServiceModesFromMetadata(metadata: unknown): ExtraServiceModes {
  const modes = defaultExtraServiceModes();
  const { services } = ((metadata as { extraServicePolicy?: unknown } | null)?.extraServicePolicy ?? {}) as {
    services?: unknown;
  };
  // Anything but an array counts as empty and leaves the defaults. If a service is stored twice,
  // the later entry wins.
  for (const stored of Array.isArray(services) ? services : []) {
    if (typeof stored !== "object" || stored === null || !isService(stored.serviceKey)) continue;
    modes[stored.serviceKey as ShopExtraService] = modeOf(stored);
  }
  return modes;
}

/**
 * The order of the checks decides: merchant_only comes before the visibility check because it is
 * hidden too and would otherwise read as "off".
 */
function modeOf({ merchantOnly, checkoutVisible, payer, required, preselected }: ExtraServiceEntry): ExtraServiceMode {
  if (merchantOnly) return "merchant_only";
  if (!checkoutVisible) return "off";
  // Any payer other than "merchant", even a missing one, counts as the customer, as in
  // normalizeExtraServiceEntry.
  if (payer !== "merchant") return required ? "required_customer" : "optional_customer";
  if (required) return "included_merchant";
  return preselected ? "optional_merchant_preselected" : "optional_merchant";
}

/** Whether a policy names every service once and contradicts itself nowhere. */
export function isValidExtraServicePolicy(policy: unknown): policy is ExtraServicePolicy {
  const { services } = (policy ?? {}) as { services?: unknown };
  // With the length fixed and each known key found exactly once below, no room is left for unknown
  // keys: five entries with "straps" twice must lack another service and fail.
  if (!Array.isArray(services) || services.length !== SHOP_EXTRA_SERVICES.length) return false;
  return SHOP_EXTRA_SERVICES.every((key) => {
    const entries = services.filter((service) => service?.serviceKey === key);
    return entries.length === 1 && isValidEntry(entries[0]);
  });
}

function isValidEntry({ checkoutVisible, preselected, required, merchantOnly, payer }: ExtraServiceEntry): boolean {
  const flags: unknown[] = [checkoutVisible, preselected, required, merchantOnly];
  // The values may come from unchecked data, so types are tested first; a string "true" would
  // otherwise pass as a set flag.
  if (!flags.every((flag) => typeof flag === "boolean") || (payer !== "customer" && payer !== "merchant")) return false;
  if (merchantOnly) return !checkoutVisible && preselected && required && payer === "merchant";
  if (required) return checkoutVisible && preselected;
  // For an optional service: preselected is allowed only if it is visible and the merchant pays.
  return (checkoutVisible && payer === "merchant") || !preselected;
}
