/*
 * Turns an order's stops into the payload that the desktop map frame draws. One pass collects the
 * distinct places in order, and that list then gives the circle labels, the centre, the route line
 * and the zoom.
 */
import type { DesktopMapPin, DesktopMapPosition, DesktopMapRenderPayload } from "#sdk/map-frame";
import { createDesktopMarkerCollector } from "../frame/marker-collector";
import { buildDesktopMapRenderPayload, toDesktopMapPosition } from "../frame/render-payload";
import { DEFAULT_MAP_CENTER } from "../map-center";
import { STOP_COLOR } from "../map-colors";
import type { OrderMapStop } from "./order-map-stop";

const ROUTE_ZOOM = 12;
const SINGLE_STOP_ZOOM = 14;

/** The order's stops as numbered circles on a straight route; places that repeat count once. */
export function buildDesktopOrderMapPayload(
  stops: readonly OrderMapStop[],
  pin?: DesktopMapPin,
): DesktopMapRenderPayload {
  const collector = createDesktopMarkerCollector();
  const path: DesktopMapPosition[] = [];
  // With no pin, the latitude comparison already fails, so `other.lng` is not read from undefined.
  const isSame = (one: DesktopMapPosition, other: DesktopMapPosition | undefined) =>
    one.lat === other?.lat && one.lng === other.lng;

  for (const { latitude, longitude, type } of stops) {
    const position = toDesktopMapPosition(latitude, longitude);
    if (!position || path.some((known) => isSame(known, position))) continue;
    // The place is added before the pin check, so a pinned stop stays on the route and uses up its
    // number: with the pin on the second of three places, the circles read 1 and 3.
    path.push(position);
    // The pin stands for its own stop.
    if (isSame(position, pin?.position)) continue;
    collector.add({ position, kind: type, circle: { label: String(path.length), bgColor: STOP_COLOR } });
  }
  return {
    ...buildDesktopMapRenderPayload({
      center: path[0] ?? DEFAULT_MAP_CENTER,
      markers: collector.finish().markers,
      routePath: path.length > 1 ? path : [],
      zoom: path.length === 1 ? SINGLE_STOP_ZOOM : ROUTE_ZOOM,
    }),
    ...(pin && { pin }),
  };
}
