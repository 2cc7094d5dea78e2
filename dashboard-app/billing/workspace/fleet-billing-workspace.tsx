/*
 * Picks the open billing section from the prop or the address, loads its screen on demand and
 * draws it inside the admin shell. The organization and the roles come first, then the contract,
 * which decides the sections listed, the label of the plan and whether the address must change.
 * That change is worked out during render and carried out in an effect.
 */
import { ChartNoAxesColumn, Landmark, type LucideIcon, Mail, Package, ReceiptText } from "lucide-react";
import { lazy, type ReactNode, Suspense, useEffect } from "react";
import { TMS_BILLING_INVOICES_PATH, useTmsContract } from "#app/plans-payments/contract";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { FleetAdminWorkspaceShell } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { useResolvedFleetBillingOrganization } from "../organization";
import { type BillingSection, billingSectionHref, isBillingSection, visibleBillingSections } from "./billing-sections";

/**
 * React's lazy expects a default export, so the named export is wrapped as one. These stay outside
 * the component because a lazy component created during render would be a new type each time and
 * lose its state.
 */
const SCREENS = {
  plan: lazy(async () => ({ default: (await import("#app/plans-payments/plan")).FleetPlanSection })),
  usage: lazy(async () => ({ default: (await import("#app/plans-payments/usage")).FleetTmsUsageSection })),
  invoices: lazy(async () => ({ default: (await import("#app/plans-payments/invoices")).FleetTmsBillingSection })),
  payouts: lazy(async () => ({ default: (await import("../payouts")).PayoutHistory })),
  einvoice: lazy(async () => ({ default: (await import("../invoice-delivery")).FleetInvoiceDelivery })),
};

const ICONS: Record<BillingSection, LucideIcon> = {
  plan: Package,
  usage: ChartNoAxesColumn,
  invoices: ReceiptText,
  payouts: Landmark,
  einvoice: Mail,
};

type FleetBillingWorkspaceProps = {
  /** Which section is open; otherwise the address names it. */
  section?: BillingSection;
  /** Takes the place of the section's own screen. */
  children?: ReactNode;
};

/** What a fleet is paid, and how the platform bills it. */
export function FleetBillingWorkspace({ section, children }: FleetBillingWorkspaceProps) {
  const t = useTranslations("billingPage");
  const { searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { isResolvingOrganization, organizationId, rolesLoading, canManageBilling } =
    useResolvedFleetBillingOrganization();
  // Stays disabled until the organization is resolved and the user may manage its billing.
  const contract = useTmsContract({ organizationId, enabled: !isResolvingOrganization && canManageBilling });
  const hasContract = Boolean(contract.data);
  const tab = searchParams.get("tab");
  // The prop wins over the address. A missing or unknown tab, such as ?tab=foo, opens the payouts.
  const active = section ?? (isBillingSection(tab) ? tab : "payouts");
  const Screen = SCREENS[active];

  const redirect = () => {
    // Until the contract has loaded, hasContract is false too, and redirecting then would send a
    // fleet with a contract away from its usage. Children replace the screen, so they also keep
    // the address.
    if (!contract.isSuccess || children) return undefined;
    if (!hasContract && (active === "usage" || active === "invoices")) return billingSectionHref("plan");
    const intent = searchParams.get("intent");
    const query = intent ? `?${new URLSearchParams({ intent })}` : "";
    // The intent travels along: ?tab=einvoice&intent=x leads to the invoices path with ?intent=x.
    return hasContract && active === "einvoice" ? TMS_BILLING_INVOICES_PATH + query : undefined;
  };
  const redirectHref = redirect();
  // Runs before the early returns below, as hooks must keep their order. Replacing keeps the left
  // address out of the history.
  useEffect(() => {
    if (redirectHref) void router.replace(redirectHref, { scroll: false });
  }, [router, redirectHref]);

  if (isResolvingOrganization || rolesLoading) return <Skeleton className="m-6 h-80" />;
  if (!canManageBilling) {
    return (
      <p role="status" className="p-6 text-sm">
        {t("states.accessRestricted")}
      </p>
    );
  }
  const labels: Record<BillingSection, string> = {
    plan: hasContract ? t("tabs.planModules") : t("tabs.plan"),
    usage: t("tabs.usage"),
    invoices: t("tabs.invoicesPayment"),
    payouts: t("tabs.payouts"),
    einvoice: t("tabs.invoiceDelivery"),
  };
  return (
    <FleetAdminWorkspaceShell
      items={visibleBillingSections(hasContract).map((id) => ({ id, label: labels[id], icon: ICONS[id] }))}
      activeId={active}
      isSection={isBillingSection}
      onSectionChange={(id) => {
        if (isBillingSection(id)) router.push(billingSectionHref(id), { scroll: false });
      }}
    >
      <Suspense fallback={<Skeleton className="h-80 w-full" />}>
        <div className="mx-auto w-full max-w-(--admin-width)">{children ?? <Screen />}</div>
      </Suspense>
    </FleetAdminWorkspaceShell>
  );
}
