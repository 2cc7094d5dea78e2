/*
 * Sorts a host name into dashboard, fleet portal or neither, after host and base domain have been
 * brought to one spelling. The rollout decides which portals are open, and a closed one counts as
 * invalid.
 */
import { isFleetPortalSlug } from "#auth-config";

export type PortalRollout = { mode: "off" } | { mode: "all" } | { mode: "pilot"; slugs: readonly string[] };

export type DashboardHostKind =
  { type: "platform" } | { type: "fleetPortal"; origin: string; slug: string } | { type: "invalid" };

/**
 * An IPv6 host keeps its brackets in a URL's `hostname`.
 */
const loopbackHosts = ["localhost", "127.0.0.1", "[::1]"];

/** Whether a host name is the dashboard's own, a fleet's booking portal, or neither. */
export function classifyDashboardHost(
  hostName: string,
  baseDomain: string,
  origin: string,
  rollout: PortalRollout,
): DashboardHostKind {
  const host = hostName.trim().toLowerCase().replace(/\.$/, "");
  const base = baseDomain
    .trim()
    .toLowerCase()
    .replace(/^\.+|\.+$/g, "");
  if (!base || loopbackHosts.includes(host) || host === `dashboard.${base}`) return { type: "platform" };
  // The leading dot matters: with the base `trovela.example`, `mytrovela.example` does not pass,
  // nor does the bare base.
  if (!host.endsWith(`.${base}`)) return { type: "invalid" };

  // One more character goes for the dot: `nord-kurier.trovela.example` leaves `nord-kurier`.
  const slug = host.slice(0, -base.length - 1);
  const isOpen = rollout.mode === "all" || (rollout.mode === "pilot" && rollout.slugs.includes(slug));
  return isOpen && isFleetPortalSlug(slug) ? { type: "fleetPortal", origin, slug } : { type: "invalid" };
}
