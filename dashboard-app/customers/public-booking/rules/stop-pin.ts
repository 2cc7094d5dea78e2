import type { OrderStop } from "#app/order-creation";
import { findNewAreaLocationId, type PlannedLocation } from "#app/runtime";

const toLocation = ({ id, address, latitude = 0, longitude = 0, locationPrecision }: OrderStop): PlannedLocation => ({
  ...{ id, address, latitude, longitude },
  locationPrecision: locationPrecision === "area" ? "area" : "point",
});

type StopChange = { current: readonly OrderStop[]; next: readonly OrderStop[]; opensItself: boolean };

/** The stop whose exact spot the customer points out, after the stops have changed. */
export function stopPinAfterChange(
  pinStopId: string | null,
  { current, next, opensItself }: StopChange,
): string | null {
  const vague = opensItself && findNewAreaLocationId(current.map(toLocation), next.map(toLocation));
  if (vague) return vague;
  const addressIn = (stops: readonly OrderStop[]) => stops.find(({ id }) => id === pinStopId)?.address;
  return addressIn(current) !== undefined && addressIn(current) === addressIn(next) ? pinStopId : null;
}

/** Whether the user has put the same stops into an order of his own. */
export function isReorderedByHand(current: readonly OrderStop[], next: readonly OrderStop[]): boolean {
  const ids = next.map(({ id }) => id);
  const isSameSet = current.length === next.length && current.every(({ id }) => ids.includes(id));
  return isSameSet && current.some(({ id }, index) => id !== ids[index]);
}
