import { useQuery } from "@connectrpc/connect-query";
import { useMemo } from "react";
import { type ArrivalNoticeGroup, arrivalNoticeGroups, routeWaypointIndexOf } from "#app/order-detail";
import { DISPLAY_TIME_ZONE, communicationsTransport as transport } from "#app/runtime";
import { ShipmentNotificationService } from "#sdk/gen/communications/v1/shipment_notifications_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import type { RouteStopChip } from "./order-route-stops";

const NONE: ArrivalNoticeGroup[] = [];

/** What the people at an order's stops have been told about the driver's arrival. */
export function useArrivalNotices(orderId: string, enabled: boolean): ArrivalNoticeGroup[] {
  const { data } = useQuery(
    ShipmentNotificationService.method.listOrderArrivalNotices,
    { orderId },
    { transport, enabled, meta: { silent: true }, select: ({ notices }) => arrivalNoticeGroups(notices) },
  );
  return data ?? NONE;
}

/** The latest notice of each stop, in a few words beside the stop. */
export function useArrivalNoticeChips(
  order: Order,
  notices: readonly ArrivalNoticeGroup[],
): ReadonlyMap<number, RouteStopChip> {
  const t = useTranslations("orderSheet.arrivalNotice");
  const tChannel = useTranslations("shipmentNotifications.channel");
  const locale = useLocale();
  return useMemo(() => {
    const chips = new Map<number, RouteStopChip>();
    for (const { waypointId, isSent, atMs, channels } of notices) {
      const index = routeWaypointIndexOf(order, waypointId);
      if (index === undefined) continue;
      const time = new Date(atMs).toLocaleTimeString(locale, {
        timeZone: DISPLAY_TIME_ZONE,
        hour: "2-digit",
        minute: "2-digit",
      });
      const names = channels.map((channel) => tChannel(channel)).join(", ");
      chips.set(index, {
        label: isSent ? t("chip", { time, channels: names }) : t("chipNotSent"),
        tone: isSent ? "default" : "warning",
      });
    }
    return chips;
  }, [order, notices, t, tChannel, locale]);
}
