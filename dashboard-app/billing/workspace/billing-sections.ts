/** The sections of a fleet's billing, in the order of the navigation. */
const BILLING_SECTIONS = ["payouts", "einvoice"] as const;
export type BillingSection = (typeof BILLING_SECTIONS)[number];

export const isBillingSection = (id: string | null): id is BillingSection =>
  BILLING_SECTIONS.some((section) => section === id);

export const billingSectionHref = (section: BillingSection) => `/fleet/billing?tab=${section}`;
