/*
 * Turns drivers, orders, tours, pins and entered stops into the payload that the map's frame
 * draws, and works out where the map should look. Markers are collected group by group, and that
 * sequence decides who keeps a place when there are too many. Alongside the payload comes a table
 * that leads from a marker's selection id back to the driver or order. The view calculation stands
 * apart from this and depends only on the places and the free width in pixels.
 */
import { type LocationFreshness, locationFreshness } from "#app/fleet/driver-presence";
import { hasValidCoordinates } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { DesktopMapPosition, DesktopMapRenderPayload } from "#sdk/map-frame";
import { DEFAULT_MAP_CENTER, STOP_COLOR } from "#web-maps";
import {
  buildDesktopMapRenderPayload,
  createDesktopMarkerCollector,
  type createSelectionIdAllocator,
  toDesktopMapPosition,
} from "#web-maps/frame";

export type MapSelection = { type: "driver" | "order"; id: string };

export type MapDriver = {
  id: string;
  location: { latitude: number; longitude: number } | null;
  lastSeenAt: string | null;
};

export type MapTourStop = {
  stopId: string;
  orderId: string;
  lat: number;
  lng: number;
  number?: number | undefined;
  address?: string | undefined;
};
/**
 * Orders named in orderIds appear through the tour's stops and get no markers of their own.
 */
export type MapTour = { id: string; label: string; color: string; orderIds: readonly string[]; stops: MapTourStop[] };

export type MapPin = { id: string; latitude: number; longitude: number; label: string; title?: string };

/** A stop of an order that is being prepared. */
export type MapPreviewStop = {
  id: string;
  latitude: number;
  longitude: number;
  type: "pickup" | "stop" | "dropoff";
  address?: string;
};

export type DispatchMapContent = {
  drivers: readonly MapDriver[];
  mapCenter?: DesktopMapPosition | null | undefined;
  orders: readonly Order[];
  pins?: readonly MapPin[];
  routePreviewStops?: readonly MapPreviewStop[];
  selectedOrderId?: string | null | undefined;
  /**
   * If false, dropoffs are left out except for the selected order.
   */
  showOrderDropoffs?: boolean;
  tours: readonly MapTour[];
};

type OrderMapStop = { kind: "pickup" | "stop" | "dropoff"; latitude: number; longitude: number; address: string };

/** The places of an order that a map can show. */
export function orderMapStops(
  { pickup, stops, dropoff }: Pick<Order, "pickup" | "stops" | "dropoff">,
  withDropoff = true,
): OrderMapStop[] {
  // Kept in travel order, because the marker numbers and the route line both follow it. Places
  // without valid coordinates drop out before numbering, so an order with no usable pickup starts
  // with its first stop as 1.
  const places = [
    { kind: "pickup" as const, place: pickup },
    ...stops.map((place) => ({ kind: "stop" as const, place })),
    ...(withDropoff ? [{ kind: "dropoff" as const, place: dropoff }] : []),
  ];
  return places.flatMap(({ kind, place }) =>
    hasValidCoordinates(place)
      ? { kind, latitude: place.latitude, longitude: place.longitude, address: place.address }
      : [],
  );
}

/**
 * Orders in any other status are drawn only while they are selected.
 */
const WAITING = [OrderStatus.PENDING, OrderStatus.ACCEPTED];
const ZOOM = 12;
/**
 * A single point makes no line. One entered stop therefore leaves the map without a route, since
 * the preview already counts as the chosen path and no tour is taken instead.
 */
const MIN_PATH_POINTS = 2;

/** Everything that the dispatch map shows, for the map's frame. Whoever comes first keeps his place when it gets full. */
export function buildDispatchDesktopMapPayload(
  {
    drivers,
    mapCenter,
    orders,
    pins = [],
    routePreviewStops = [],
    selectedOrderId,
    showOrderDropoffs = true,
    tours,
  }: DispatchMapContent,
  nowMs: number,
  idFor: ReturnType<typeof createSelectionIdAllocator>,
): { payload: DesktopMapRenderPayload; selections: ReadonlyMap<string, MapSelection> } {
  const collector = createDesktopMarkerCollector<MapSelection>(idFor);

  for (const [index, { id, location, lastSeenAt }] of drivers.entries()) {
    const position = toDesktopMapPosition(location?.latitude, location?.longitude);
    const freshness: LocationFreshness = locationFreshness(lastSeenAt, nowMs);
    // A driver needs both a usable position and one that is recent enough.
    if (!position || freshness === "expired") continue;
    const selection = { type: "driver", id } as const;
    // The index stands in for an empty id, so that two such drivers do not share a key.
    collector.add({ position, kind: "driver", selection, selectionKey: `driver:${id || index}` });
  }

  // Complements the order's own tourId: either one is enough to keep an order from being drawn a
  // second time beside its tour.
  const onTours = new Set(tours.flatMap(({ orderIds }) => orderIds));
  for (const [tourIndex, tour] of tours.entries()) {
    for (const [index, { stopId, orderId, lat, lng, number }] of tour.stops.entries()) {
      const position = toDesktopMapPosition(lat, lng);
      if (!position) continue;
      // All stops of the selected order grow on the tour, not just one of them.
      const isSelected = orderId === selectedOrderId;
      collector.add({
        position,
        kind: "stop",
        // The frame takes numbers only.
        circle: {
          label: number ? String(number) : "",
          bgColor: tour.color,
          size: isSelected ? 30 : 24,
          fontSize: isSelected ? "10px" : "8px",
        },
        selection: { type: "order", id: orderId },
        selectionKey: `tour:${tour.id || tourIndex}:stop:${stopId || index}:order:${orderId}`,
      });
    }
  }

  // Undefined if the id is null or not among the orders; no order then counts as selected in the
  // loop, though a tour that lists the id can still supply the route.
  const selectedOrder = orders.find(({ id }) => id === selectedOrderId);
  for (const [orderIndex, order] of orders.entries()) {
    const isSelected = order === selectedOrder;
    // Selection overrides the status but not the tour rule. An order with a tourId stays hidden
    // here even if its tour is not among those passed in.
    if (order.tourId || onTours.has(order.id) || !(isSelected || WAITING.includes(order.status))) continue;
    for (const [index, stop] of orderMapStops(order, showOrderDropoffs || isSelected).entries()) {
      const position = toDesktopMapPosition(stop.latitude, stop.longitude);
      if (!position) continue;
      collector.add({
        position,
        kind: stop.kind,
        circle: {
          label: String(index + 1),
          bgColor: STOP_COLOR,
          ...(isSelected ? { size: 22 } : { size: 16, fontSize: "10px" }),
        },
        selection: { type: "order", id: order.id },
        selectionKey: `order:${order.id || orderIndex}:stop:${index}`,
      });
    }
  }

  for (const { id, latitude, longitude, label } of pins) {
    const position = toDesktopMapPosition(latitude, longitude);
    // Only whole numbers from 1 to 9999 without a leading zero are kept as labels: "12" stays,
    // while "012" or "A1" leaves the circle empty.
    const circle = { label: /^[1-9]\d{0,3}$/.test(label) ? label : "", bgColor: STOP_COLOR, size: 26 };
    if (position) collector.add({ position, kind: "pickup", circle, selectionKey: `pin:${id}` });
  }

  // Filtered before numbering, so the visible stops count up without gaps. Their markers carry no
  // selection, as the order does not exist yet.
  const preview = routePreviewStops.filter(hasValidCoordinates);
  for (const [index, { latitude, longitude, type }] of preview.entries()) {
    const position = toDesktopMapPosition(latitude, longitude);
    const circle = { label: String(index + 1), bgColor: STOP_COLOR, size: 22 };
    if (position) collector.add({ position, kind: type, circle });
  }

  // Comes after the last add, since this hands over the markers together with their selections.
  const { markers, selections } = collector.finish();
  const routePath = mapRoutePath(preview, tours, selectedOrder, selectedOrderId);
  return {
    payload: buildDesktopMapRenderPayload({
      center: toDesktopMapPosition(mapCenter?.lat, mapCenter?.lng) ?? DEFAULT_MAP_CENTER,
      markers,
      routePath: routePath.length >= MIN_PATH_POINTS ? routePath : [],
      zoom: ZOOM,
    }),
    selections,
  };
}

/** The one route that the frame can draw: what is being prepared, what is selected, or the first tour. */
function mapRoutePath(
  preview: readonly MapPreviewStop[],
  tours: readonly MapTour[],
  selectedOrder: Order | undefined,
  selectedOrderId: string | null | undefined,
): DesktopMapPosition[] {
  // Points that cannot be converted are left out, and the line runs on between their neighbours.
  const toPath = (places: readonly { latitude: number; longitude: number }[]) =>
    places.flatMap(({ latitude, longitude }) => toDesktopMapPosition(latitude, longitude) ?? []);
  const stopsOf = (tour: MapTour | undefined) =>
    toPath(tour?.stops.map(({ lat, lng }) => ({ latitude: lat, longitude: lng })) ?? []);
  // Found through the tour's list of orders, not through the order's tourId, so it works even if
  // the order itself is not on the map.
  const selectedTour = selectedOrderId ? tours.find(({ orderIds }) => orderIds.includes(selectedOrderId)) : undefined;
  // Listed by priority, and wrapped in functions so that a later path is computed only if the
  // earlier ones are empty. A selected order whose tour is not at hand falls through to the first
  // tour.
  const candidates = [
    () => toPath(preview),
    () => stopsOf(selectedTour),
    () => (selectedOrder && !selectedOrder.tourId ? toPath(orderMapStops(selectedOrder)) : []),
    () => stopsOf(tours[0]),
  ];
  for (const candidate of candidates) {
    const path = candidate();
    if (path.length > 0) return path;
  }
  return [];
}

/** Where to look to see some places at once, with streets around them. */
export function mapViewOf(places: readonly { latitude: number; longitude: number }[], pixels = VIEW_PIXELS) {
  // Needs at least one place: the maximum of nothing is minus infinity, which would give an
  // unusable centre.
  const [north, south] = [Math.max(...places.map(latitudeOf)), Math.min(...places.map(latitudeOf))];
  const [east, west] = [Math.max(...places.map(longitudeOf)), Math.min(...places.map(longitudeOf))];
  // Towards the poles a degree of latitude takes more room than one of longitude.
  const degrees = Math.max(east - west, (north - south) * 1.6, 0.001);
  // At zoom z the whole 360 degrees span 256 × 2^z pixels, and this solves for z. The floor of
  // 0.001 degrees avoids dividing by zero for a single place. The result is rounded to tenths and
  // then held between 5 and 13.
  const zoom = Math.log2((pixels * 360) / (256 * degrees));
  return {
    lat: (north + south) / 2,
    lng: (east + west) / 2,
    zoom: Math.min(Math.max(Math.round(zoom * 10) / 10, 5), 13),
  };
}

/** So much of the map is free on every screen. */
const VIEW_PIXELS = 360;
/** And so much between the order form and the assistant. */
export const STRIP_PIXELS = 180;
/**
 * Like the pixel constants, these stand below the function that reads them. That works because
 * mapViewOf reads them when it is called, after the module has been evaluated; a call at module
 * level further up would throw.
 */
const latitudeOf = ({ latitude }: { latitude: number }) => latitude;
const longitudeOf = ({ longitude }: { longitude: number }) => longitude;
