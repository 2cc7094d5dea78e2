/*
 * Reads an order's arrival notices through the communications transport and hands them out in
 * groups, with an empty list as the fallback.
 */
import { useQuery } from "@connectrpc/connect-query";
import { type ArrivalNoticeGroup, arrivalNoticeGroups } from "#app/orders";
import { communicationsTransport as transport } from "#app/runtime";
import { type Reading, useOrNone } from "#app/runtime/reading";
import { ShipmentNotificationService } from "#sdk/gen/communications/v1/shipment_notifications_pb";

/**
 * Kept outside the hook so that the fallback is the same array on each render.
 */
const NONE: ArrivalNoticeGroup[] = [];

/** What the people at an order's stops have been told about the driver's arrival. */
export function useArrivalNotices(orderId: string, enabled: boolean): Reading<ArrivalNoticeGroup[]> {
  // The grouping happens in select, so the query cache keeps the plain response.
  const query = useQuery(
    ShipmentNotificationService.method.listOrderArrivalNotices,
    { orderId },
    { transport, enabled, meta: { silent: true }, select: ({ notices }) => arrivalNoticeGroups(notices) },
  );
  return useOrNone(query, NONE);
}
