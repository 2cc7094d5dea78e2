import { type DashboardRuntimeConfig, getDashboardRuntimeConfig } from "#app/runtime";
import { isFleetPortalSlug } from "#auth-config";

/** On which kind of host the pages run: the dashboard itself, or a fleet's public booking portal. */
export type DashboardHostContext =
  { kind: "platform" } | { kind: "fleetPortal"; origin: string; slug: string } | { kind: "invalid" };

const LOCAL_HOSTS = ["localhost", "127.0.0.1", "[::1]"];

type HostRules = Pick<DashboardRuntimeConfig, "fleetPortalBaseDomain" | "fleetTenantPortalRollout" | "surface">;

export function resolveHostContext(
  { hostname, origin }: { hostname: string; origin: string },
  { fleetPortalBaseDomain, fleetTenantPortalRollout: rollout, surface }: HostRules = getDashboardRuntimeConfig(),
): DashboardHostContext {
  const host = hostname.trim().toLowerCase().replace(/\.$/, "");
  const isDashboard = LOCAL_HOSTS.includes(host) || host === `dashboard.${fleetPortalBaseDomain}`;
  if (surface === "desktop" || !fleetPortalBaseDomain || isDashboard) return { kind: "platform" };
  const suffix = `.${fleetPortalBaseDomain}`;
  const slug = host.endsWith(suffix) ? host.slice(0, -suffix.length) : "";
  const isAllowed = rollout.mode === "all" || (rollout.mode === "pilot" && rollout.slugs.includes(slug));
  return isAllowed && isFleetPortalSlug(slug) ? { kind: "fleetPortal", origin, slug } : { kind: "invalid" };
}
