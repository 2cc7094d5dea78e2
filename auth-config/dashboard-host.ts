/*
 * Sorts a host name into platform, fleet portal or invalid, comparing normalized names first and
 * asking the rollout and the slug rules only for sub-domains.
 */
import { isFleetPortalSlug } from "./portal-slug";

export type PortalRollout = { mode: "off" } | { mode: "all" } | { mode: "pilot"; slugs: readonly string[] };

export type DashboardHost =
  { kind: "platform" } | { kind: "fleetPortal"; origin: string; slug: string } | { kind: "invalid" };

const LOCAL_HOSTS = ["localhost", "127.0.0.1", "[::1]"];

/** Whether a host name is the dashboard's own, a fleet's booking portal, or neither. */
export function classifyDashboardHost(
  hostName: string,
  baseDomain: string,
  origin: string,
  rollout: PortalRollout,
): DashboardHost {
  const host = hostName.trim().toLowerCase().replace(/\.$/, "");
  const base = baseDomain
    .trim()
    .toLowerCase()
    .replace(/^\.+|\.+$/g, "");
  // Without a base domain no portal can be told apart, so the host counts as the platform.
  if (!base || LOCAL_HOSTS.includes(host) || host === `dashboard.${base}`) return { kind: "platform" };
  if (!host.endsWith(`.${base}`)) return { kind: "invalid" };

  // The extra one removes the dot: `sued.trovela.example` leaves `sued`.
  const slug = host.slice(0, -base.length - 1);
  const isOpen = rollout.mode === "all" || (rollout.mode === "pilot" && rollout.slugs.includes(slug));
  return isOpen && isFleetPortalSlug(slug) ? { kind: "fleetPortal", origin, slug } : { kind: "invalid" };
}
