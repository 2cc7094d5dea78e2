/*
 * Decides from the entitlements of the open organization whether its children appear, or else a
 * placeholder, a failure or an offer to upgrade. Two modules matter: the customer portal first,
 * then internal orders.
 */
import { Fragment, type ReactNode } from "react";
import { FleetUpsellLink, InternalOrdersUpsellCard } from "#app/plans-payments/upsell";
import { useActiveOrganization, useOnboardingStatus } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { buttonVariants, Skeleton } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, LoadFailure } from "#ui/tables";

const PLANS_PATH = "/fleet/billing/plans";

/** Around everything by which customers order from a fleet directly: shown when the fleet's plan has it. */
export function FleetCustomerPortalGate({ children }: { children: ReactNode }) {
  const t = useTranslations("fleetManagement.customerPortalAccess");
  const { data: organization, isPending } = useActiveOrganization();
  const { data: status, isLoading, isError, refetch } = useOnboardingStatus();

  // The status may still belong to another fleet, for instance after a switch. Checking the
  // organization first keeps two missing ids from counting as equal.
  const isOfThisFleet = Boolean(organization) && status?.activeOrganizationId === organization?.id;
  if (isPending || isLoading || (!isError && !isOfThisFleet)) {
    return (
      <div className={ADMINISTRATION_SURFACE_CLASS}>
        <Skeleton className="h-96 w-full rounded-xl" />
      </div>
    );
  }

  const moduleOf = (name: string) => status?.organizationEntitlements?.find(({ module }) => module === name);
  const [portal, orders] = [moduleOf("customer_portal"), moduleOf("internal_orders")];
  // A missing entitlement is unknown, not switched off, so it is shown as a failure to load.
  // Internal orders matter only once the portal is enabled.
  if (!isOfThisFleet || !portal || (portal.enabled && !orders)) {
    return <LoadFailure message={t("unavailable")} onRetry={refetch} />;
  }
  if (portal.enabled) {
    // The key remounts the children when the organization changes, so no state passes from one
    // fleet to the next.
    return orders?.enabled ? <Fragment key={organization?.id}>{children}</Fragment> : <InternalOrdersUpsellCard />;
  }
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        title={t("title")}
        description={t("description")}
        actions={
          <FleetUpsellLink
            module="customer_portal"
            planChooserHref={PLANS_PATH}
            className={buttonVariants({ size: "sm", className: "px-4" })}
          >
            {t("plans")}
          </FleetUpsellLink>
        }
      />
    </div>
  );
}
