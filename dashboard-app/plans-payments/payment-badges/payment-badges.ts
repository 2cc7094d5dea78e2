/** Ways to pay, with their picture and their text in `orderLifecycle`. */
export const PAYMENT_BADGES = {
  cash: { iconSrc: "/paymentbadges/cash.png", labelKey: "payment.method.cash" },
  wallet: { iconSrc: "/paymentbadges/trovela-wallet.png", labelKey: "payment.method.wallet" },
  visa: { iconSrc: "/paymentbadges/visa-blue.svg", labelKey: "payment.method.visa" },
  mastercard: { iconSrc: "/paymentbadges/mastercard.svg", labelKey: "payment.method.mastercard" },
  amex: { iconSrc: undefined, labelKey: "payment.method.amex" },
  discover: { iconSrc: undefined, labelKey: "payment.method.discover" },
  "apple-pay": { iconSrc: "/paymentbadges/apple-pay.svg", labelKey: "payment.method.applePay" },
  "google-pay": { iconSrc: "/paymentbadges/google-pay.svg", labelKey: "payment.method.googlePay" },
  paypal: { iconSrc: "/paymentbadges/PayPal_Logo_Icon_2014.svg", labelKey: "payment.method.paypal" },
  klarna: { iconSrc: "/paymentbadges/Klarna_Payment_Badge.svg", labelKey: "payment.method.klarna" },
  "generic-card": { iconSrc: undefined, labelKey: "payment.method.card" },
  invoice: { iconSrc: "/paymentbadges/invoice.svg", labelKey: "payment.method.invoice" },
  other: { iconSrc: undefined, labelKey: "payment.method.other" },
} as const;

/**
 * Derived from the table above, so a new badge there extends this type by itself.
 */
export type PaymentBadgeKey = keyof typeof PAYMENT_BADGES;

/**
 * English names by label key. A badge added without an entry here would be displayed as "Payment".
 */
const LABELS: Partial<Record<string, string>> = {
  "payment.method.cash": "Cash",
  "payment.method.wallet": "Wallet",
  "payment.method.visa": "Visa",
  "payment.method.mastercard": "Mastercard",
  "payment.method.amex": "American Express",
  "payment.method.discover": "Discover",
  "payment.method.applePay": "Apple Pay",
  "payment.method.googlePay": "Google Pay",
  "payment.method.paypal": "PayPal",
  "payment.method.klarna": "Klarna",
  "payment.method.card": "Card",
  "payment.method.invoice": "Invoice",
  "payment.method.other": "Payment",
};

/**
 * An unknown key gets the label of "other". The last fallback is there because the Partial type
 * allows that entry to be missing as well.
 */
export const paymentMethodLabel = (labelKey: string): string =>
  LABELS[labelKey] ?? LABELS["payment.method.other"] ?? "Other";

/**
 * The labelKey is for translated text, the displayName for places that show the English name
 * directly.
 */
export type PaymentBadge = {
  iconSrc: string | undefined;
  labelKey: (typeof PAYMENT_BADGES)[PaymentBadgeKey]["labelKey"];
  displayName: string;
};

export function paymentBadgeForBrand(brand: PaymentBadgeKey): PaymentBadge {
  const badge = PAYMENT_BADGES[brand];
  return { ...badge, displayName: paymentMethodLabel(badge.labelKey) };
}

/** The brands that have a badge of their own; all others are just cards. */
export const CARD_BRAND_BADGES: Partial<Record<string, PaymentBadgeKey>> = {
  visa: "visa",
  mastercard: "mastercard",
  amex: "amex",
  "american express": "amex",
  discover: "discover",
};

/** The first that fits counts. */
const words: readonly (readonly [PaymentBadgeKey, readonly string[]])[] = [
  ["cash", ["cash"]],
  ["wallet", ["ledger", "wallet", "guthaben"]],
  ["paypal", ["paypal", "pay pal"]],
  ["klarna", ["klarna"]],
  ["apple-pay", ["apple pay", "apple_pay", "applepay"]],
  ["google-pay", ["google pay", "google_pay", "googlepay"]],
  ["visa", ["visa"]],
  ["mastercard", ["mastercard", "master card"]],
  ["amex", ["amex", "american express"]],
  ["discover", ["discover"]],
];

/**
 * Matches parts of the text, in the order of the table rather than of the text: "visa via paypal"
 * gives "paypal", because that row comes first. The names are lower case, so the text must be too.
 */
export const paymentBrandFromText = (text: string): PaymentBadgeKey | undefined =>
  words.find(([, names]) => names.some((name) => text.includes(name)))?.[0];

/**
 * Runs of underscores and hyphens become one space, so "bank_transfer-sepa" turns into "Bank
 * Transfer Sepa". Empty text stays empty.
 */
const titleCase = (text: string) =>
  text
    .replace(/[_-]+/g, " ")
    .trim()
    .split(/\s+/)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase())
    .join(" ");

/** Reads a way to pay from a provider's own words. */
export function resolvePaymentMethodBadge(
  method: string | null | undefined,
  cardBrand?: string | null,
): PaymentBadge & { brand: PaymentBadgeKey } {
  // Lower case is what both the word list and the brand table expect. Null and undefined become
  // "".
  const name = method?.trim().toLowerCase() ?? "";
  const card = cardBrand?.trim().toLowerCase() ?? "";
  // A brand without any method name is enough to call it a card. With a name such as "bank
  // transfer" the brand is ignored.
  const isCard = /stripe|card/.test(name) || (!name && Boolean(card));
  // Words in the method name beat the card brand, so "apple pay" with "visa" stays "apple-pay".
  // For "stripe" no word fits, so the brand decides: "visa" gives "visa", while "jcb" is not in
  // the table and gives "generic-card".
  const brand = paymentBrandFromText(name) ?? (isCard ? (CARD_BRAND_BADGES[card] ?? "generic-card") : "other");
  const badge = paymentBadgeForBrand(brand);
  // Only "other" shows the provider's own name. If that is empty, the || falls through to the
  // badge's "Payment".
  return { ...badge, brand, displayName: (brand === "other" && titleCase(name)) || badge.displayName };
}
