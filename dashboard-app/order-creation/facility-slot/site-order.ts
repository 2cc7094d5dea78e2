import { hasValidCoordinates, haversineKm } from "#app/runtime";
import type { OrderStop } from "../rules/order-stop";

/** The site for which an order is placed, and whether it is loaded or unloaded there. */
export type SiteOrder = { facilityId: string; capacityPoolId: string; direction: "pickup" | "dropoff" };

export const siteWaypointIndex = ({ direction }: SiteOrder, stopCount: number): number =>
  direction === "pickup" ? 0 : Math.max(1, stopCount - 1);

/** Gates of one site lie no further apart. */
const SITE_RADIUS_KM = 1;

type Position = { latitude: number; longitude: number };

/** Whether a stop lies at another place than the site. Another gate is none. */
export function isAwayFromSite(stop: OrderStop | undefined, site: Position | undefined): boolean {
  if (!stop || !site || !hasValidCoordinates(stop) || !hasValidCoordinates(site)) return false;
  return haversineKm(site.latitude, site.longitude, stop.latitude, stop.longitude) > SITE_RADIUS_KM;
}
