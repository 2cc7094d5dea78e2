/*
 * Renders nothing and only runs two effects on the route of an order for a site. One fills the
 * site's address into its stop once the facility is known; the other tells the parent when that
 * stop lies elsewhere.
 */
import { useEffect, useEffectEvent } from "react";
import { useFacilities } from "#app/orders/facilities";
import type { OrderStop } from "../rules/order-stop";
import { withPlace } from "../rules/stop-place";
import { isAwayFromSite, type SiteOrder, siteWaypointIndex } from "./site-order";

type SiteAddressProps = {
  site: SiteOrder;
  stops: readonly OrderStop[];
  updateStops: (edit: (stops: OrderStop[]) => OrderStop[]) => void;
  /** The order goes elsewhere now. */
  onAway: () => void;
};

/** Begins the route at the site, or ends it there, unless the user has entered another address. */
export function SiteAddress({ site, stops, updateStops, onAway }: SiteAddressProps) {
  const { data } = useFacilities();
  const facility = data?.facilities.find(({ id }) => id === site.facilityId);
  const enter = useEffectEvent(() =>
    updateStops((current) => {
      const { address, latitude, longitude } = facility?.location ?? {};
      const index = siteWaypointIndex(site, current.length);
      const stop = current[index];
      // Returning the same array leaves the route unchanged. An address that was typed while the
      // facilities loaded therefore wins.
      if (!facility || !stop || stop.address.trim() || !address || !latitude || !longitude) return current;
      return current.with(index, withPlace(stop, { address, latitude, longitude, placeName: facility.label }));
    }),
  );
  const facilityId = facility?.id;
  // Depends on the id alone, so a refetch of the same facility does not fill in an address the
  // user has since emptied.
  useEffect(() => {
    if (facilityId) enter();
  }, [facilityId]);

  const isAway = isAwayFromSite(stops[siteWaypointIndex(site, stops.length)], facility?.location);
  const leave = useEffectEvent(onAway);
  useEffect(() => {
    if (isAway) leave();
  }, [isAway]);
  return null;
}
