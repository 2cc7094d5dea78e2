import { useEffect, useEffectEvent } from "react";
import { useFacilities } from "#app/orders/facilities";
import type { OrderStop } from "../rules/order-stop";
import { withPlace } from "../rules/stop-place";
import { type SiteOrder, siteWaypointIndex } from "./site-order";

type SiteAddressProps = { site: SiteOrder; stops: OrderStop[]; onChange: (stops: OrderStop[]) => void };

/** Begins the route at the site, or ends it there, unless the user has entered another address. */
export function SiteAddress({ site, stops, onChange }: SiteAddressProps) {
  const { data } = useFacilities();
  const facility = data?.facilities.find(({ id }) => id === site.facilityId);
  const enter = useEffectEvent(() => {
    const { address, latitude, longitude } = facility?.location ?? {};
    const index = siteWaypointIndex(site, stops.length);
    const stop = stops[index];
    if (!facility || !stop || stop.address.trim() || !address || !latitude || !longitude) return;
    onChange(stops.with(index, withPlace(stop, { address, latitude, longitude, placeName: facility.label })));
  });
  const facilityId = facility?.id;
  useEffect(() => {
    if (facilityId) enter();
  }, [facilityId]);
  return null;
}
