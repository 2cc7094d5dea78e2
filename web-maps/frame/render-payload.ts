import {
  DESKTOP_MAP_MAX_MARKERS,
  DESKTOP_MAP_MAX_ROUTE_POINTS,
  type DesktopMapMarker,
  type DesktopMapPosition,
  type DesktopMapRenderPayload,
  isDesktopMapPosition,
} from "#sdk/map-frame";

/** A place for the map; nothing for a missing one, which reads 0 and 0. */
export function toDesktopMapPosition(
  latitude: number | null | undefined,
  longitude: number | null | undefined,
): DesktopMapPosition | undefined {
  const position = { lat: latitude, lng: longitude };
  const isMissing = latitude === 0 && longitude === 0;
  return !isMissing && isDesktopMapPosition(position) ? position : undefined;
}

type MapContent = {
  center?: DesktopMapPosition;
  markers?: readonly DesktopMapMarker[];
  routePath?: readonly DesktopMapPosition[];
  zoom?: number;
};

const MIN_ZOOM = 1;
const MAX_ZOOM = 22;

/** The state that shows some content as a whole, as far as the map frame takes it. */
export function buildDesktopMapRenderPayload({
  center,
  markers = [],
  routePath = [],
  zoom = Number.NaN,
}: MapContent): DesktopMapRenderPayload {
  return {
    ...(center && { center }),
    ...(zoom >= MIN_ZOOM && zoom <= MAX_ZOOM && { zoom }),
    ...(markers.length > 0 && { markers: markers.slice(0, DESKTOP_MAP_MAX_MARKERS) }),
    ...(routePath.length > 0 && { routePath: routePath.slice(0, DESKTOP_MAP_MAX_ROUTE_POINTS) }),
    fitToContent: markers.length > 0 || routePath.length > 0,
  };
}
