/*
 * Turns the stored billing settings of an organization into ones that screens can use without
 * checks of their own. Stored strings are narrowed to known values, modes whose switch is off are
 * dropped, and a missing or unusable value gets a default. With nothing stored at all, the shared
 * default object is returned.
 */
import type { OrganizationBillingConfig as StoredBillingConfig } from "#sdk/gen/payments/v1/invoicing_pb";

/**
 * The order counts: when no stored mode can be used, the switched-on ones are offered in this
 * order.
 */
const BILLING_MODES = ["pay_per_order", "wallet", "monthly_invoice"] as const;
/** How an organization pays for its orders: each at once, from its balance, or together once a month. */
export type BillingMode = (typeof BILLING_MODES)[number];
export type InvoiceCadence = "per_order" | "monthly";
export type StatementAttachments = "invoices" | "single_pdf";

export const DEFAULT_STATEMENT_PAYMENT_TERMS_DAYS = 14;

export type OrganizationBillingConfig = {
  defaultBillingMode: BillingMode;
  /** Never empty. */
  allowedBillingModes: BillingMode[];
  invoiceEnabled: boolean;
  invoiceCadence: InvoiceCadence;
  /** Statements are collected by direct debit. */
  statementSepaEnabled?: boolean;
  statementPaymentLast4?: string;
  statementPaymentTermsDays: number;
  statementAttachments: StatementAttachments;
  statementDeliveryNotes: boolean;
  walletEnabled: boolean;
  expenseCodeRequired: boolean;
  projectCodeRequired: boolean;
};

/**
 * Every caller without stored settings gets this same object, so it must not be changed.
 */
export const DEFAULT_ORGANIZATION_BILLING_CONFIG: Readonly<OrganizationBillingConfig> =
  Object.freeze<OrganizationBillingConfig>({
    defaultBillingMode: "pay_per_order",
    allowedBillingModes: ["pay_per_order"],
    invoiceEnabled: false,
    invoiceCadence: "monthly",
    statementPaymentTermsDays: DEFAULT_STATEMENT_PAYMENT_TERMS_DAYS,
    statementAttachments: "invoices",
    statementDeliveryNotes: false,
    walletEnabled: false,
    expenseCodeRequired: false,
    projectCodeRequired: false,
  });

export const isBillingMode = (value: unknown): value is BillingMode => BILLING_MODES.some((mode) => mode === value);

/** The configuration as screens can rely on it: only ways to pay that are switched on, and always at least one. */
export function normalizeOrganizationBillingConfig(
  stored: StoredBillingConfig | null | undefined,
): OrganizationBillingConfig {
  if (!stored) return DEFAULT_ORGANIZATION_BILLING_CONFIG;
  const { invoiceEnabled, walletEnabled, defaultBillingMode } = stored;
  // pay_per_order has no switch and passes in every case, which is why the fallback below cannot
  // be empty.
  const isSwitchedOn = (mode: BillingMode) =>
    (mode !== "wallet" || walletEnabled) && (mode !== "monthly_invoice" || invoiceEnabled);
  // With the wallet on, ["wallet", "barter", "wallet"] becomes ["wallet"]: the unknown mode and
  // the repetition go.
  const allowed = [...new Set(stored.allowedBillingModes.filter(isBillingMode))].filter(isSwitchedOn);
  // If only ["wallet"] is stored, the wallet is off and invoices are on, this gives
  // ["pay_per_order", "monthly_invoice"].
  const allowedBillingModes = allowed.length > 0 ? allowed : BILLING_MODES.filter(isSwitchedOn);
  const preferred = isBillingMode(defaultBillingMode) ? defaultBillingMode : "pay_per_order";
  // A stored default of "barter" is first read as pay_per_order; where only the wallet is allowed,
  // that is not on the list either, and the wallet becomes the default.
  return {
    defaultBillingMode: allowedBillingModes.includes(preferred) ? preferred : (allowedBillingModes[0] ?? preferred),
    allowedBillingModes,
    invoiceEnabled,
    invoiceCadence: stored.invoiceCadence === "per_order" ? "per_order" : "monthly",
    statementSepaEnabled: stored.statementSepaEnabled,
    statementPaymentLast4: stored.statementPaymentLast4,
    statementPaymentTermsDays:
      stored.statementPaymentTermsDays > 0 ? stored.statementPaymentTermsDays : DEFAULT_STATEMENT_PAYMENT_TERMS_DAYS,
    statementAttachments: stored.statementAttachments === "single_pdf" ? "single_pdf" : "invoices",
    statementDeliveryNotes: stored.statementDeliveryNotes,
    walletEnabled,
    expenseCodeRequired: stored.expenseCodeRequired,
    projectCodeRequired: stored.projectCodeRequired,
  };
}
