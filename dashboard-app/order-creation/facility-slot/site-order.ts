/** The site for which an order is placed, and whether it is loaded or unloaded there. */
export type SiteOrder = { facilityId: string; capacityPoolId: string; direction: "pickup" | "dropoff" };

export const siteWaypointIndex = ({ direction }: SiteOrder, stopCount: number): number =>
  direction === "pickup" ? 0 : Math.max(1, stopCount - 1);
