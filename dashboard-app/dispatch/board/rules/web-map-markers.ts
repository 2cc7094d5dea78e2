/*
 * Turns the state of the dispatch map into a flat list of marker descriptions for drivers, tours,
 * orders, pins and the stops of a route preview. It draws nothing itself: a marker carries its
 * position, look and callbacks, and its key begins with its sort, so that ids of different sorts
 * do not clash. An order on a tour is left to the tour's markers, and the order markers cover the
 * rest.
 */
import { locationFreshness } from "#app/fleet/driver-presence";
import { resolveAvatarImageUrl } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { initials } from "#ui/media";
import { STOP_COLOR } from "#web-maps";
import type { AdvancedMarkerSpec } from "#web-maps/markers";
import { type DispatchMapContent, type MapDriver, type MapSelection, orderMapStops } from "./dispatch-map";

export type WebMapDriver = MapDriver & {
  /** By it his vehicle's picture is found. */
  userId: string;
  name: string;
  profilePhotoUrl?: string | null | undefined;
  headingDegrees?: number | undefined;
};

type WebMapInput = Omit<DispatchMapContent, "drivers" | "mapCenter"> & {
  drivers: readonly WebMapDriver[];
  selectedDriverId?: string | null | undefined;
  /**
   * Passed in, not read from the clock, so the same input gives the same freshness of drivers.
   */
  nowMs: number;
  /**
   * Keyed by the driver's `userId`, not by his `id`.
   */
  badgeIcons: ReadonlyMap<string, string>;
  showTours?: boolean;
  showAllOrderStops?: boolean;
  labels: { pickup: string; stop: string; dropoff: string };
  onMarkerClick: (type: MapSelection["type"], id: string) => void;
  onOrderHover?: ((orderId: string | null) => void) | undefined;
};

const BLUE = "#294374";
const GREY = "#9FA3AE";
const WHITE = "#FFFFFF";
const WAITING = [OrderStatus.PENDING, OrderStatus.ACCEPTED];
/** A single marker for an order says how many stops it has, if there is anything to say. */
const USUAL_STOP_COUNT = 2;

/**
 * `fontSize` is left out altogether when not given, instead of being set to undefined.
 */
const circle = (label: string, bgColor: string, size: number, fontSize?: string) =>
  ({ type: "circle", label, bgColor, size, borderColor: WHITE, ...(fontSize && { fontSize }) }) as const;
/**
 * Zero passes, as it is a valid coordinate; NaN and infinity do not.
 */
const isPlace = ({ lat, lng }: { lat: number; lng: number }) => Number.isFinite(lat) && Number.isFinite(lng);

/** Everything that the dispatch map of browsers shows. */
export function dispatchWebMapMarkers(input: WebMapInput): AdvancedMarkerSpec[] {
  // Where markers overlap, `zIndex` decides: a selected driver has 5, pins and preview stops 4,
  // selected stops 3, a live driver 2, other stops 1, and a driver with a stale location 0.
  const { pins = [], routePreviewStops = [], labels } = input;
  return [
    ...driverMarkers(input),
    ...tourMarkers(input),
    ...orderMarkers(input),
    ...pins.flatMap(({ id, latitude: lat, longitude: lng, label, title }): AdvancedMarkerSpec[] =>
      isPlace({ lat, lng })
        ? [{ key: `pin-${id}`, position: { lat, lng }, title, content: circle(label, STOP_COLOR, 26), zIndex: 4 }]
        : [],
    ),
    ...routePreviewStops.map(({ id, latitude: lat, longitude: lng, type, address }, index): AdvancedMarkerSpec => {
      // The ends of the route count as pickup and dropoff whatever their type. A lone stop is
      // both, and the title then says pickup, which is asked first.
      const isPickup = index === 0 || type === "pickup";
      const isDropoff = index === routePreviewStops.length - 1 || type === "dropoff";
      return {
        key: `route-preview-${id}`,
        position: { lat, lng },
        title: address || (isPickup ? labels.pickup : isDropoff ? labels.dropoff : labels.stop),
        content: circle(String(index + 1), STOP_COLOR, 22),
        zIndex: 4,
      };
    }),
  ];
}

function driverMarkers({ drivers, selectedDriverId, nowMs, badgeIcons, onMarkerClick }: WebMapInput) {
  return drivers.flatMap((driver): AdvancedMarkerSpec[] => {
    const { id, userId, name, location, lastSeenAt, profilePhotoUrl, headingDegrees } = driver;
    const freshness = locationFreshness(lastSeenAt, nowMs);
    // A driver without a location, or with one too old to mean anything, is not drawn. Between
    // live and expired he stays on the map, but smaller, grey unless selected, and with a note in
    // the title.
    if (!location || freshness === "expired") return [];
    const isSelected = id === selectedDriverId;
    const isLive = freshness === "live";
    return [
      {
        key: `driver-${id}`,
        position: { lat: location.latitude, lng: location.longitude },
        title: `${name || id}${isLive ? "" : " (stale location)"}`,
        animatePosition: true,
        content: {
          type: "avatar",
          imageUrl: resolveAvatarImageUrl(profilePhotoUrl, 36) ?? undefined,
          initials: initials(name),
          ringColor: isSelected ? BLUE : isLive ? STOP_COLOR : GREY,
          size: isLive ? 36 : 30,
          selected: isSelected,
          headingDegrees,
          badgeIconUrl: badgeIcons.get(userId),
        },
        onClick: () => onMarkerClick("driver", id),
        zIndex: isSelected ? 5 : isLive ? 2 : 0,
      },
    ];
  });
}

/**
 * Tours are shown unless `showTours` is explicitly false.
 */
function tourMarkers({ tours, showTours = true, selectedOrderId, onMarkerClick }: WebMapInput): AdvancedMarkerSpec[] {
  if (!showTours) return [];
  return tours.flatMap((tour) =>
    tour.stops.filter(isPlace).map(({ stopId, orderId, lat, lng, number, address }) => {
      // A tour marker stands for an order's stop, so the selected order stands out here too, and a
      // click selects the order, not the tour.
      const isSelected = orderId === selectedOrderId;
      return {
        key: `tour-${tour.id}-stop-${stopId}`,
        position: { lat, lng },
        title: address || tour.label,
        content: circle(String(number ?? "–"), tour.color, isSelected ? 30 : 24, isSelected ? "10px" : "8px"),
        onClick: () => onMarkerClick("order", orderId),
        zIndex: isSelected ? 3 : 1,
      };
    }),
  );
}

function orderMarkers(input: WebMapInput): AdvancedMarkerSpec[] {
  const { orders, tours, showTours = true, selectedOrderId, showAllOrderStops = false, labels } = input;
  const { showOrderDropoffs = true, onMarkerClick, onOrderHover } = input;
  // With tours hidden this set is empty, so orders known only from a tour's list get their own
  // markers. Those with a `tourId` are still skipped below.
  const onTours = new Set(showTours ? tours.flatMap(({ orderIds }) => orderIds) : []);
  return orders.flatMap((order): AdvancedMarkerSpec[] => {
    const { id } = order;
    const isSelected = id === selectedOrderId;
    // Only orders that are pending or accepted show by themselves. A selected one shows in any
    // status, as long as no tour has it.
    if (order.tourId || onTours.has(id) || !(isSelected || WAITING.includes(order.status))) return [];
    const stops = orderMapStops(order, showOrderDropoffs);
    const [first] = stops;
    if (!first) return [];
    const listeners = {
      onClick: () => onMarkerClick("order", id),
      // Leaving the marker reports null, which clears the hover.
      onHoverChange: (isHovered: boolean) => onOrderHover?.(isHovered ? id : null),
    };
    if (!isSelected && !showAllOrderStops) {
      // Two stops leave the circle blank, three put a 3 in it.
      const label = stops.length > USUAL_STOP_COUNT ? String(stops.length) : "";
      return [
        {
          key: `order-${id}`,
          position: { lat: first.latitude, lng: first.longitude },
          title: `${labels.pickup}: ${first.address}`,
          content: circle(label, STOP_COLOR, 18, "10px"),
          clustered: true,
          zIndex: 1,
          ...listeners,
        },
      ];
    }
    // Selected orders, or all of them with `showAllOrderStops`, show each stop, numbered from 1.
    // These are not clustered, unlike the single marker. The key uses the index, so the stops of
    // one order stay distinct.
    return stops.map(({ kind, latitude: lat, longitude: lng, address }, index) => ({
      key: `order-${id}-stop-${index}`,
      position: { lat, lng },
      title: kind === "stop" ? address : `${labels[kind]}: ${address}`,
      content: circle(String(index + 1), STOP_COLOR, isSelected ? 22 : 16, isSelected ? undefined : "10px"),
      zIndex: isSelected ? 3 : 1,
      ...listeners,
    }));
  });
}
