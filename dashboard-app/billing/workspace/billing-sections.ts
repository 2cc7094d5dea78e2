import {
  TMS_BILLING_INVOICES_PATH,
  TMS_BILLING_PLANS_PATH,
  TMS_BILLING_USAGE_PATH,
} from "#app/plans-payments/contract";

/** The sections of a fleet's billing, in the order of the navigation. */
const BILLING_SECTIONS = ["plan", "usage", "invoices", "payouts", "einvoice"] as const;
export type BillingSection = (typeof BILLING_SECTIONS)[number];

/** Sections with an address of their own. */
const PATHS: Partial<Record<BillingSection, string>> = {
  plan: TMS_BILLING_PLANS_PATH,
  usage: TMS_BILLING_USAGE_PATH,
  invoices: TMS_BILLING_INVOICES_PATH,
};

export const isBillingSection = (id: string | null): id is BillingSection =>
  BILLING_SECTIONS.some((section) => section === id);

export const billingSectionHref = (section: BillingSection) => PATHS[section] ?? `/fleet/billing?tab=${section}`;

/** What a fleet sees: with a contract its use and its invoices, which also say how they are delivered. */
export const visibleBillingSections = (hasContract: boolean): readonly BillingSection[] =>
  BILLING_SECTIONS.filter((section) => {
    if (section === "usage" || section === "invoices") return hasContract;
    return section !== "einvoice" || !hasContract;
  });
