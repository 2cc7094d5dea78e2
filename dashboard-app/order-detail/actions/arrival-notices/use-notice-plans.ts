/*
 * Gathers, for each stop that is not done, the contact, the customer account, the stop's own
 * notice choice and its kind, and hands these entries to the shared rules, which work out the
 * notices.
 */
import { arrivalNoticeChoice, isLoadingStop, routeStops } from "#app/orders";
import {
  type StopArrivalNotices,
  useShipmentNotificationVisibility,
  useStopArrivalNotices,
} from "#app/support-chat/shipment-notifications";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

export type StopNoticePlans = StopArrivalNotices;

/** What the people at the stops ahead will hear, by the stop's index, as a company has settled for its own orders. */
export function useNoticePlans(order: Order, doneIndexes: ReadonlySet<number>, enabled: boolean): StopNoticePlans {
  const { orgType, visible, locked } = useShipmentNotificationVisibility();
  const { crmContext, waypointDetails, bookerContact, organizationId } = order;
  const stopsAhead = routeStops(order).filter(({ waypointIndex }) => !doneIndexes.has(waypointIndex));
  const entries = stopsAhead.map(({ waypointIndex: index }) => {
    // Details and customer contexts are matched by waypoint index, not by array position. A stop
    // without details follows the rule and has an empty contact.
    const details = waypointDetails.find(({ waypointIndex }) => waypointIndex === index);
    return {
      index,
      accountId: crmContext?.stopContexts.find(({ waypointIndex }) => waypointIndex === index)?.crmAccountId,
      mode: details ? arrivalNoticeChoice(details.arrivalNotice) : ("rule" as const),
      contact: details?.contact ?? {},
      stopKind: isLoadingStop(order, index) ? ("pickup" as const) : ("delivery" as const),
    };
  });
  // The hook has to run on every render, so switching the plans off means passing no entries
  // rather than skipping the call. The order's account and booker go along beside the stops.
  return useStopArrivalNotices(
    enabled && visible && !locked ? entries : [],
    { orgType, organizationId },
    { orderAccountId: crmContext?.crmAccountId, booker: bookerContact },
  );
}
