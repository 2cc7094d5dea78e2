import {
  parseTmsInvoicesSearch,
  TMS_BILLING_INVOICES_PATH,
  TMS_BILLING_PLANS_PATH,
  TMS_BILLING_USAGE_PATH,
  tmsBillingInvoicesPath,
} from "#app/plans-payments/contract";

/** The sections of a fleet's billing, in the order of the navigation. */
const BILLING_SECTIONS = [
  "plan",
  "usage",
  "invoices",
  "overview",
  "payouts",
  "bank",
  "statements",
  "tax-documents",
  "einvoice",
  "evidence",
] as const;
export type BillingSection = (typeof BILLING_SECTIONS)[number];

const BILLING_PATH = "/fleet/billing";

/** Sections with an address of their own. */
const PATHS: Partial<Record<BillingSection, string>> = {
  plan: TMS_BILLING_PLANS_PATH,
  usage: TMS_BILLING_USAGE_PATH,
  invoices: TMS_BILLING_INVOICES_PATH,
  statements: `${BILLING_PATH}/statements`,
};

/** Older links call the bank account by this name. */
const ALIASES: Partial<Record<string, BillingSection>> = { account: "bank" };

export const isBillingSection = (id: string | null): id is BillingSection =>
  BILLING_SECTIONS.some((section) => section === id);

export function billingSectionHref(section: BillingSection): string {
  if (section === "overview") return BILLING_PATH;
  return PATHS[section] ?? `${BILLING_PATH}?tab=${section}`;
}

/** What decides which sections a fleet has. */
export type BillingFacts = {
  /** Its customers pay the platform, which accounts for them internally. */
  usesPlatformAccount: boolean;
  /** Money of the marketplace or of online payments goes through the platform. Null while that is not known. */
  moneyFlows: boolean | null;
  /** For transport management. Null while that is not known. */
  hasContract: boolean | null;
  /** The fleet plans its own transports and takes nothing from the marketplace. */
  isTmsOnly: boolean;
};

const HIDDEN_WITH_PLATFORM_ACCOUNT: readonly BillingSection[] = [
  "plan",
  "usage",
  "invoices",
  "bank",
  "payouts",
  "statements",
  "tax-documents",
];
/** Papers of the marketplace. Who takes online payments for its own transports is still paid out. */
const HIDDEN_WITHOUT_MARKETPLACE: readonly BillingSection[] = ["statements", "tax-documents"];
const CONTRACT_SECTIONS: readonly BillingSection[] = ["usage", "invoices"];

export const needsMoneyFlows = (section: BillingSection): boolean => section === "overview" || section === "statements";

type BillingAddress = { path: string; tab: string | null };

/** Which section an address asks for. */
export function requestedBillingSection({ path, tab }: BillingAddress): BillingSection {
  const byPath = BILLING_SECTIONS.find((section) => PATHS[section] === path);
  return byPath ?? (isBillingSection(tab) ? tab : (ALIASES[tab ?? ""] ?? "overview"));
}

/** Which section a fleet gets for the one it asks for. */
export function activeBillingSection(requested: BillingSection, facts: BillingFacts): BillingSection {
  if (facts.usesPlatformAccount && HIDDEN_WITH_PLATFORM_ACCOUNT.includes(requested)) return "overview";
  if (facts.isTmsOnly && HIDDEN_WITHOUT_MARKETPLACE.includes(requested)) return "plan";
  return facts.moneyFlows === false && needsMoneyFlows(requested) ? "plan" : requested;
}

/** Where an address leads that names a section which the fleet has not, or has elsewhere. */
export function canonicalBillingHref(
  address: BillingAddress & { intent: string | null },
  facts: BillingFacts,
): string | undefined {
  const { path, tab, intent } = address;
  if (path !== BILLING_PATH && !Object.values(PATHS).includes(path)) return undefined;
  const requested = requestedBillingSection(address);
  const active = activeBillingSection(requested, facts);
  if (active !== requested) return billingSectionHref(active);
  if (CONTRACT_SECTIONS.includes(active) && facts.hasContract === false) return billingSectionHref("plan");
  if (active === "einvoice" && facts.hasContract) return tmsBillingInvoicesPath(parseTmsInvoicesSearch({ intent }));
  return ALIASES[tab ?? ""] === active && path === BILLING_PATH ? billingSectionHref(active) : undefined;
}

/** What stands in the navigation. */
export function visibleBillingSections(facts: BillingFacts): BillingSection[] {
  const { usesPlatformAccount, isTmsOnly } = facts;
  const hasContract = facts.hasContract === true;
  const hasMoney = facts.moneyFlows === true;
  const isThere: Record<BillingSection, boolean> = {
    plan: true,
    usage: hasContract,
    invoices: hasContract,
    overview: hasMoney,
    payouts: true,
    bank: hasMoney,
    statements: hasMoney,
    "tax-documents": hasContract || hasMoney,
    einvoice: !hasContract,
    evidence: true,
  };
  return BILLING_SECTIONS.filter(
    (section) =>
      isThere[section] &&
      !(usesPlatformAccount && HIDDEN_WITH_PLATFORM_ACCOUNT.includes(section)) &&
      !(isTmsOnly && HIDDEN_WITHOUT_MARKETPLACE.includes(section)),
  );
}
