/*
 * Draws an order's stops, its route and the driver on a map, with a line of text below. The
 * planned departure and the age of the last location decide whether the driver appears, and the
 * text follows the same decision. Positions are turned into strings before the map payload is
 * built, so that the payload changes only when they do.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMemo } from "react";
import { locationFreshness } from "#app/fleet/driver-presence";
import { trackingStageKey } from "#app/orders";
import { decodePolyline } from "#app/orders/route/polyline";
import { DISPLAY_TIME_ZONE, dateFormats, formatZonedDateKey } from "#app/runtime";
import type { Location } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import {
  buildDesktopMapRenderPayload,
  createDesktopMarkerCollector,
  DesktopMapFrame,
  toDesktopMapPosition,
} from "#web-maps/frame";
import { useClock } from "./use-clock";
import { useDisplayedEta } from "./use-displayed-eta";

/**
 * Null and undefined mean the same here: a place without a position.
 */
type Place = Pick<Location, "latitude" | "longitude"> | null | undefined;

export type LiveTrackingMapProps = {
  driverLocation: Place;
  driverLocationUpdatedAt: string | null | undefined;
  etaMinutes: number | null | undefined;
  /** Names the stop that the driver is heading for. */
  etaTargetKey?: string | undefined;
  trackingOrder: Pick<Order, "scheduledTime" | "leaveBy" | "trackingStage"> | undefined;
  pickup: Place;
  dropoff: Place;
  stops: readonly Place[];
  /**
   * Encoded path of the route. If it is missing or gives fewer than two points, straight lines
   * between the stops take its place.
   */
  routePolyline: string | null | undefined;
  /** Draws the driver as his vehicle. */
  vehicleIconPath?: string;
  /** Without a driver there is a route and nothing to wait for. */
  isTracked?: boolean;
  className?: string;
};

const STOP_CIRCLE = { bgColor: "#192338", size: 18, fontSize: "10px" };

const positionOf = (place: Place) => (place ? toDesktopMapPosition(place.latitude, place.longitude) : undefined);

/** When the driver will set off, while that lies ahead. */
function useDepartureText(order: LiveTrackingMapProps["trackingOrder"], nowMs: number): string | undefined {
  const t = useTranslations("orderSheet.tracking");
  const locale = useLocale();
  if (!order?.scheduledTime) return undefined;
  const stage = trackingStageKey(order.trackingStage);
  // `leaveBy` is the better source; the scheduled time stands in only to judge whether the start
  // is still ahead.
  const leaveAt = order.leaveBy ? timestampDate(order.leaveBy) : new Date(order.scheduledTime);
  // An unknown stage counts as not yet under way. Once the driver has moved past these stages, or
  // the time is reached, there is no departure to announce.
  const isAhead = (!stage || stage === "finding_driver" || stage === "driver_assigned") && leaveAt.getTime() > nowMs;
  if (!isAhead) return undefined;
  // With only a scheduled time the text names no hour, because no time of departure is known.
  if (!order.leaveBy) return t("planned");
  // Days are compared in the display time zone, so the time zone of the browser does not shift
  // midnight.
  const isToday =
    formatZonedDateKey(leaveAt, DISPLAY_TIME_ZONE) === formatZonedDateKey(new Date(nowMs), DISPLAY_TIME_ZONE);
  const { time, moment } = dateFormats(locale);
  return t("plannedDeparture", { time: isToday ? time(leaveAt) : moment(leaveAt) });
}

/** The route with its stops, and the driver on it. */
export function LiveTrackingMap({
  driverLocation,
  driverLocationUpdatedAt,
  etaMinutes,
  etaTargetKey,
  trackingOrder,
  pickup,
  dropoff,
  stops,
  routePolyline,
  vehicleIconPath,
  isTracked = true,
  className,
}: LiveTrackingMapProps) {
  const t = useTranslations("orderSheet.tracking");
  const locale = useLocale();
  const nowMs = useClock(driverLocationUpdatedAt);
  const freshness = locationFreshness(driverLocationUpdatedAt, nowMs);
  const departure = useDepartureText(trackingOrder, nowMs);
  // A driver who has not set off, or whose last location has expired, is left off the map. The
  // text then gives the departure or says that a location is awaited.
  const isShown = isTracked && !departure && freshness !== "expired";

  const minutes = useDisplayedEta(etaMinutes, etaTargetKey);

  // Strings compare by value, so new objects with equal coordinates do not rebuild the payload. A
  // missing place is written as null and keeps its slot, which the choice of kinds below relies
  // on.
  const placesKey = JSON.stringify([pickup, ...stops, dropoff].map(positionOf));
  // For undefined `JSON.stringify` returns undefined rather than a string, which is what
  // `hasDriver` tests.
  const driverKey = JSON.stringify(isShown ? positionOf(driverLocation) : undefined);
  // Before the departure the path is left out, and the stops are joined directly.
  const path = departure ? "" : (routePolyline ?? "");
  const hasDriver = driverKey !== undefined;
  const payload = useMemo(() => {
    const places: (ReturnType<typeof positionOf> | null)[] = JSON.parse(placesKey);
    const driver: ReturnType<typeof positionOf> = driverKey && JSON.parse(driverKey);
    const markers = createDesktopMarkerCollector();
    // The kind follows from the slot in the full list, before gaps are dropped. If the pickup has
    // no position and two more places follow, they become "stop" and "dropoff", not "pickup" and
    // "dropoff".
    const placed = places.flatMap((position, index) => {
      if (!position) return [];
      return [{ position, kind: index === 0 ? "pickup" : index === places.length - 1 ? "dropoff" : "stop" } as const];
    });
    // Labels count only the places that are drawn, so those two are numbered 1 and 2 without a
    // gap.
    for (const [index, { position, kind }] of placed.entries()) {
      markers.add({ position, kind, circle: { ...STOP_CIRCLE, label: String(index + 1) } });
    }
    if (driver) markers.add({ position: driver, kind: vehicleIconPath ? "vehicle" : "driver" });
    const driven = decodePolyline(path).flatMap((place) => positionOf(place) ?? []);
    // One point makes no line, so the decoded path needs at least two. The same test below leaves
    // the route empty when a single stop is all there is.
    const routePath = driven.length > 1 ? driven : placed.map(({ position }) => position);
    return buildDesktopMapRenderPayload({
      center: driver ?? placed[0]?.position,
      markers: markers.finish().markers,
      routePath: routePath.length > 1 ? routePath : [],
      zoom: 14,
    });
  }, [placesKey, driverKey, path, vehicleIconPath]);

  // An unreadable time gives an invalid date, whose `getTime` is NaN. `updated` is then false and
  // nothing is rendered for it.
  const updatedAt = new Date(driverLocationUpdatedAt ?? "");
  const updated =
    !Number.isNaN(updatedAt.getTime()) &&
    t("updated", {
      time: dateFormats(locale).clock(updatedAt),
    });

  return (
    <div className={cn("flex flex-col gap-1.5", className)}>
      <div className="h-40 overflow-hidden rounded-lg border bg-trovela-surface">
        <DesktopMapFrame payload={payload} title="Live order tracking map" isPicture className="[&_iframe]:min-h-0" />
      </div>
      {isTracked && (
        <p className="flex flex-wrap gap-x-2 text-trovela-grey text-xs tabular-nums">
          {hasDriver ? (
            <>
              {freshness === "live" && minutes !== null && (
                <span className="font-semibold text-trovela-navy">{t("eta", { minutes })}</span>
              )}
              {freshness === "stale" && <span className="text-amber-text">{t("stale")}</span>}
              {updated && <span>{updated}</span>}
            </>
          ) : (
            (departure ?? t("waitingForLocation"))
          )}
        </p>
      )}
    </div>
  );
}
