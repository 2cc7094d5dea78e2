import { arrivalNoticeChoice, isLoadingStop, routeStops } from "#app/order-detail";
import { type StopArrivalNotices, useStopArrivalNotices } from "#app/support-chat/shipment-notifications";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

export type StopNoticePlans = StopArrivalNotices;

/** What the people at the stops of a fleet's own order will hear, by the stop's index. */
export function useNoticePlans(order: Order, organizationId: string, enabled: boolean): StopNoticePlans {
  const { crmContext, waypointDetails, bookerContact } = order;
  const entries = routeStops(order).map(({ waypointIndex: index }) => {
    const details = waypointDetails.find(({ waypointIndex }) => waypointIndex === index);
    return {
      index,
      accountId: crmContext?.stopContexts.find(({ waypointIndex }) => waypointIndex === index)?.crmAccountId,
      mode: details ? arrivalNoticeChoice(details.arrivalNotice) : ("rule" as const),
      contact: details?.contact ?? {},
      stopKind: isLoadingStop(order, index) ? ("pickup" as const) : ("delivery" as const),
    };
  });
  return useStopArrivalNotices(
    enabled ? entries : [],
    { orgType: "fleet", organizationId },
    { orderAccountId: crmContext?.crmAccountId, booker: bookerContact },
  );
}
