import { useEffect, useEffectEvent } from "react";
import { carrierDashboardPath } from "#app/customers/claims";
import { buildPlatformDashboardUrl, useDashboardLocation, useDashboardRouter } from "#app/runtime";

/** Leads a business to where it orders from a fleet. On the fleet's own host, that is another site. */
export function useCarrierDashboard(tenantHost: boolean) {
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const target = (fleetOrganizationId = "") => {
    const path = carrierDashboardPath(fleetOrganizationId);
    return tenantHost ? buildPlatformDashboardUrl(`/${locale}${path}`) : path;
  };
  return {
    open: (fleetOrganizationId?: string) => router.push(target(fleetOrganizationId)),
    /** The booking page then stands in nobody's way back. */
    replace: (fleetOrganizationId?: string) => router.replace(target(fleetOrganizationId)),
  };
}

/** Leaves the booking page for the business's workspace, once there is a reason to. */
export function useLeaveForCarrierDashboard(shallLeave: boolean, tenantHost: boolean, fleetOrganizationId?: string) {
  const dashboard = useCarrierDashboard(tenantHost);
  const leave = useEffectEvent(() => dashboard.replace(fleetOrganizationId));
  useEffect(() => {
    if (shallLeave) leave();
  }, [shallLeave]);
}
