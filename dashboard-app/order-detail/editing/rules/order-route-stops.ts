import { emptyStopContact, isStopArea, isStopLocated, type OrderStop } from "#app/order-creation";
import { arrivalNoticeChoice, intermediateStopActivities, routeStops } from "#app/orders";
import { findWaypointTimeWindow, toTimeWindowInput } from "#app/runtime";
import type { Order, OrderStopCrmContext } from "#sdk/gen/orders/v1/order_pb";

export type RouteStopOptions = {
  /** The contacts at the stops are edited too. */
  withStopDetails?: boolean;
  /** Time windows are edited too, on the clocks of this zone. */
  timeWindowZone?: string | undefined;
};

/** The stops of a placed order as forms edit them. */
export function orderRouteStops(
  order: Order,
  { withStopDetails = false, timeWindowZone }: RouteStopOptions = {},
): OrderStop[] {
  const activities = intermediateStopActivities(order);
  return routeStops(order).map(({ type, waypointIndex, location }) => {
    const activity = activities[waypointIndex - 1];
    const details = withStopDetails && order.waypointDetails.find((entry) => entry.waypointIndex === waypointIndex);
    const window =
      timeWindowZone &&
      toTimeWindowInput(findWaypointTimeWindow(order.waypointTimeWindows, waypointIndex), timeWindowZone);
    const crm = order.crmContext?.stopContexts.find((context) => context.waypointIndex === waypointIndex);
    return {
      id: type === "stop" ? `mid-${waypointIndex - 1}` : type,
      type,
      ...(type === "stop" && activity && { activity }),
      address: location?.address ?? "",
      ...(location && { latitude: location.latitude, longitude: location.longitude }),
      ...(window && { timeWindow: window }),
      ...(details && {
        ...(details.placeName && { placeName: details.placeName }),
        deliveryInfo: {
          ...emptyStopContact(),
          name: details.contact?.name ?? "",
          phone: details.contact?.phone ?? "",
          email: details.contact?.email ?? "",
          details: details.details,
          arrivalNotice: arrivalNoticeChoice(details.arrivalNotice),
        },
      }),
      ...(crm && { crm: stopRecords(crm) }),
    };
  });
}

/** The customer's records at a stop, without those that are not named. */
function stopRecords(context: OrderStopCrmContext): NonNullable<OrderStop["crm"]> {
  const { crmAccountId, crmAccountDisplayName, crmContactId, contactSnapshot: contact } = context;
  const { crmPlaceId, crmPlaceLabel, crmAddressId } = context;
  const records = { crmAccountId, crmAccountDisplayName, crmContactId, crmPlaceId, crmPlaceLabel, crmAddressId };
  const { name = "", phone = "", email = "" } = contact ?? {};
  return {
    ...Object.fromEntries(Object.entries(records).filter(([, value]) => value !== "")),
    ...((name || phone || email) && { contactSnapshot: { name, phone, ...(email && { email }) } }),
  };
}

export const isStopComplete = (stop: OrderStop): boolean => isStopLocated(stop) && !isStopArea(stop);

const placeOf = ({ address, latitude = 0, longitude = 0 }: OrderStop) => [address.trim(), latitude, longitude];

/** Changes when a stop is added, moved or leads somewhere else. */
export const routeFingerprint = (stops: readonly OrderStop[]): string => JSON.stringify(stops.map(placeOf));

/** Changes with what is sent along with a route but has no price: what happens at a stop, and whose it is. */
export const routeContextFingerprint = (stops: readonly OrderStop[]): string =>
  JSON.stringify(
    stops.map(({ type, activity, crm }) => [
      type === "stop" && activity === "load",
      crm?.crmAccountId ?? "",
      crm?.crmContactId ?? "",
      crm?.crmPlaceId ?? "",
      crm?.crmAddressId ?? "",
    ]),
  );

/** Changes with everything that a user can say about the stops. */
export function stopDetailsFingerprint(stops: readonly OrderStop[]): string {
  return stops
    .map(({ deliveryInfo, crm, timeWindow, ...stop }) =>
      [
        ...placeOf({ ...stop }),
        stop.type === "stop" ? (stop.activity ?? "") : "",
        deliveryInfo?.name ?? "",
        deliveryInfo?.phone ?? "",
        deliveryInfo?.email ?? "",
        deliveryInfo?.details ?? "",
        deliveryInfo?.arrivalNotice ?? "rule",
        stop.placeName ?? "",
        crm?.crmAccountId ?? "",
        crm?.crmContactId ?? "",
        crm?.crmPlaceId ?? "",
        crm?.crmPlaceLabel ?? "",
        crm?.crmAddressId ?? "",
        timeWindow ? [timeWindow.start, timeWindow.end, timeWindow.windowType].join("/") : "",
      ].join(":"),
    )
    .join("|");
}
