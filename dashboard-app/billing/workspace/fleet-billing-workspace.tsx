import { Landmark, Mail } from "lucide-react";
import { lazy, Suspense } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { FleetAdminWorkspaceShell } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { useResolvedFleetBillingOrganization } from "../organization";
import { billingSectionHref, isBillingSection } from "./billing-sections";

const SCREENS = {
  payouts: lazy(async () => ({ default: (await import("../payouts")).PayoutHistory })),
  einvoice: lazy(async () => ({ default: (await import("../invoice-delivery")).FleetInvoiceDelivery })),
};

/** What a fleet is paid, and how the platform bills it. The address names the open section. */
export function FleetBillingWorkspace() {
  const t = useTranslations("billingPage");
  const { searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { isResolvingOrganization, rolesLoading, canManageBilling } = useResolvedFleetBillingOrganization();
  const tab = searchParams.get("tab");
  const active = isBillingSection(tab) ? tab : "payouts";
  const Screen = SCREENS[active];

  if (isResolvingOrganization || rolesLoading) return <Skeleton className="m-6 h-80" />;
  if (!canManageBilling) {
    return (
      <p role="status" className="p-6 text-sm">
        {t("states.accessRestricted")}
      </p>
    );
  }
  return (
    <FleetAdminWorkspaceShell
      items={[
        { id: "payouts", label: t("tabs.payouts"), icon: Landmark },
        { id: "einvoice", label: t("tabs.invoiceDelivery"), icon: Mail },
      ]}
      activeId={active}
      isSection={isBillingSection}
      onSectionChange={(id) => {
        if (isBillingSection(id)) router.push(billingSectionHref(id), { scroll: false });
      }}
    >
      <Suspense fallback={<Skeleton className="h-80 w-full" />}>
        <div className="mx-auto w-full max-w-(--admin-width)">
          <Screen />
        </div>
      </Suspense>
    </FleetAdminWorkspaceShell>
  );
}
