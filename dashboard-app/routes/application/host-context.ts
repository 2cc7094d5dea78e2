import { type DashboardRuntimeConfig, getDashboardRuntimeConfig } from "#app/runtime";
import { classifyDashboardHost, type DashboardHost } from "#auth-config";

type HostRules = Pick<DashboardRuntimeConfig, "fleetPortalBaseDomain" | "fleetTenantPortalRollout" | "surface">;

/** On which kind of host the pages run. The desktop application shows the dashboard alone. */
export function resolveHostContext(
  { hostname, origin }: { hostname: string; origin: string },
  { fleetPortalBaseDomain, fleetTenantPortalRollout, surface }: HostRules = getDashboardRuntimeConfig(),
): DashboardHost {
  if (surface === "desktop") return { kind: "platform" };
  return classifyDashboardHost(hostname, fleetPortalBaseDomain ?? "", origin, fleetTenantPortalRollout);
}
