/*
 * Draws a fleet's billing workspace: a shell with a list of sections and the screen of the one
 * that is open. Three sources, the platform account, the money flows and the contract, are merged
 * into one `facts` object, and the helpers of billing-sections decide from it which tabs are
 * visible, which section is active and whether the address must be rewritten. The address is the
 * only store of the chosen section: a click on a tab navigates, and the next render reads the
 * result. Each screen is a lazy chunk, so a section's code loads when it is first shown.
 */
import {
  Archive,
  Banknote,
  ChartNoAxesColumn,
  CircleGauge,
  FileText,
  Landmark,
  type LucideIcon,
  Mail,
  Package,
  ReceiptText,
  ScrollText,
} from "lucide-react";
import { lazy, type ReactNode, Suspense, useEffect } from "react";
import { useFleetPlatformAccount } from "#app/billing/wallet";
import { isTmsOnly, useTmsContract } from "#app/plans-payments/contract";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { hasFailedToLoad, stripLocalePrefix, useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { SectionFrame } from "#app/runtime/records";
import { FleetAdminWorkspaceShell } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import {
  activeBillingSection,
  type BillingFacts,
  type BillingSection,
  billingSectionHref,
  canonicalBillingHref,
  isBillingSection,
  needsMoneyFlows,
  requestedBillingSection,
  visibleBillingSections,
} from "./billing-sections";
import { useFleetPlatformMoneyFlows } from "./use-fleet-platform-money-flows";

/**
 * Bank, statements and tax documents share this module. A repeated dynamic import resolves to the
 * same module, so going from one to the next loads no code again.
 */
const tabs = () => import("./fleet-billing-tabs");

/**
 * The Record type demands an entry for every section, so a new one does not compile until it has a
 * screen here. `lazy` wants a default export, which is why each loader wraps a named one. The
 * calls must stay at module level: a lazy component made during a render would be a new type each
 * time, and React would mount it afresh.
 */
const SCREENS: Record<BillingSection, ReturnType<typeof lazy>> = {
  plan: lazy(async () => ({ default: (await import("#app/plans-payments/plan")).FleetPlanSection })),
  usage: lazy(async () => ({ default: (await import("#app/plans-payments/usage")).FleetTmsUsageSection })),
  invoices: lazy(async () => ({ default: (await import("#app/plans-payments/invoices")).FleetTmsBillingSection })),
  overview: lazy(async () => ({ default: (await import("./fleet-billing-overview")).FleetBillingOverview })),
  payouts: lazy(async () => ({ default: (await import("#app/billing/payouts")).PayoutHistory })),
  bank: lazy(async () => ({ default: (await tabs()).FleetBillingBank })),
  statements: lazy(async () => ({ default: (await tabs()).FleetBillingStatements })),
  "tax-documents": lazy(async () => ({ default: (await tabs()).FleetBillingTaxDocuments })),
  einvoice: lazy(async () => ({
    default: (await import("#app/plans-payments/invoice-delivery")).FleetInvoiceDelivery,
  })),
  evidence: lazy(async () => ({ default: (await import("#app/billing/transport-evidence")).FleetBillingEvidence })),
};

const ICONS: Record<BillingSection, LucideIcon> = {
  plan: Package,
  usage: ChartNoAxesColumn,
  invoices: ReceiptText,
  overview: CircleGauge,
  payouts: Banknote,
  bank: Landmark,
  statements: ScrollText,
  "tax-documents": FileText,
  einvoice: Mail,
  evidence: Archive,
};

/**
 * The caller passes true only for a contract known to exist, so the plain plan label shows while
 * the answer is still on its way.
 */
function useSectionLabels(hasContract: boolean): Record<BillingSection, string> {
  const t = useTranslations("billingPage.tabs");
  const tBank = useTranslations("payoutBank");
  return {
    plan: hasContract ? t("planModules") : t("plan"),
    usage: t("usage"),
    invoices: t("invoicesPayment"),
    overview: t("overview"),
    payouts: t("payouts"),
    bank: tBank("title"),
    statements: t("statements"),
    "tax-documents": t("taxDocuments"),
    einvoice: t("invoiceDelivery"),
    evidence: t("evidence"),
  };
}

type FleetBillingWorkspaceProps = {
  /** Which section is open; otherwise the address names it. */
  section?: BillingSection;
  /** Takes the place of the section's own screen. */
  children?: ReactNode;
};

/** What a fleet is paid, and how the platform bills it. */
export function FleetBillingWorkspace({ section, children }: FleetBillingWorkspaceProps) {
  const t = useTranslations("billingPage");
  const tAccount = useTranslations("fleetPlatformAccount");
  const tTabs = useTranslations("fleetHeader.tabs");
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { isResolvingOrganization, organizationId, canManageBilling, usageMode } =
    useResolvedFleetBillingOrganization();
  const account = useFleetPlatformAccount();
  const flows = useFleetPlatformMoneyFlows();
  // Waits for the organization to be resolved and asks only for somebody who may manage billing.
  const contract = useTmsContract({ organizationId, enabled: !isResolvingOrganization && canManageBilling });
  const usesPlatformAccount = account.data?.usesPlatformAccount ?? false;
  // Null means not known yet and must not be read as false. With a loaded account that uses the
  // platform account, `moneyFlows` is true whatever `flows` says; without one it is `flows`, which
  // may itself be null. A contract request that succeeds with null data gives `hasContract` false.
  const facts: BillingFacts = {
    usesPlatformAccount,
    moneyFlows: account.isSuccess ? usesPlatformAccount || flows : null,
    hasContract: contract.isSuccess ? contract.data !== null : null,
    isTmsOnly: isTmsOnly(usageMode),
  };

  const address = { path: stripLocalePrefix(pathname), tab: searchParams.get("tab") };
  // The `section` prop wins over the address; the facts then have their say on either.
  const active = activeBillingSection(section ?? requestedBillingSection(address), facts);
  const canonicalHref =
    account.isSuccess && account.canReadBilling
      ? canonicalBillingHref({ ...address, intent: searchParams.get("intent") }, facts)
      : undefined;
  // Replaces the entry instead of pushing one, or the back button would lead to the old address
  // and straight here again. The dependency is a string, so a render that yields the same address
  // does not navigate twice.
  useEffect(() => {
    if (canonicalHref) void router.replace(canonicalHref, { scroll: false });
  }, [router, canonicalHref]);

  const labels = useSectionLabels(facts.hasContract === true);
  // Refuses only once access is settled, so nobody sees the refusal flash by while it is pending.
  // This return must stay below the hooks, which React needs in the same order on every render.
  if (!account.accessPending && !account.canReadBilling) {
    return (
      <p role="status" className="p-6 text-sm">
        {t("states.accessRestricted")}
      </p>
    );
  }

  function content() {
    // Comes before the checks on the account, so children show even while it loads or after it
    // failed.
    if (children) return children;
    if (account.isError || hasFailedToLoad(account)) {
      return <LoadFailure message={tAccount("unavailable")} onRetry={account.refetch} />;
    }
    // Only a section that depends on the money flows waits for them; the others open as soon as
    // the account is there.
    if (account.isPending || (facts.moneyFlows === null && needsMoneyFlows(active)))
      return <Skeleton className="h-80" />;
    // With a contract these settings are elsewhere; opened here, they would use up what the address asks them for.
    if (active === "einvoice" && (canonicalHref || (contract.isFetching && !contract.isFetched))) {
      return <Skeleton className="h-80" />;
    }
    const Screen = SCREENS[active];
    return <Screen />;
  }

  // The key gives each section a frame of its own, so no state inside it passes from one to the
  // next. Suspense covers the loading of a screen's code, while the skeletons in content() cover
  // missing data.
  return (
    <FleetAdminWorkspaceShell
      items={visibleBillingSections(facts).map((id) => ({ id, label: labels[id], icon: ICONS[id] }))}
      activeId={active}
      isSection={isBillingSection}
      onSectionChange={(id) => {
        // An id that names no section is ignored. Here a push is right: each chosen tab becomes a
        // step that the back button can undo.
        if (isBillingSection(id)) void router.push(billingSectionHref(id), { scroll: false });
      }}
    >
      <h1 className="sr-only">{tTabs("wallet")}</h1>
      <Suspense fallback={<Skeleton className="h-80 w-full" />}>
        <SectionFrame key={active} param="tab">
          {content()}
        </SectionFrame>
      </Suspense>
    </FleetAdminWorkspaceShell>
  );
}
