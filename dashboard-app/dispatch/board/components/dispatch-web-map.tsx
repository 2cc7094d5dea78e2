/*
 * Turns drivers, orders, tours and pins into markers and lines on a Google map. The outer
 * component supplies the API key through a provider, because the loader hook inside needs that
 * context; the inner one builds the markers, draws tour routes and a dashed preview, and moves the
 * camera. The map instance lives in state: it is undefined until GoogleMapView reports it, and
 * setting it makes the hooks and effects run again with a real map.
 */
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { useNow } from "#app/runtime";
import { useSomeTranslations, useTranslations } from "#ui/environment";
import { DEFAULT_MAP_CENTER, STOP_COLOR } from "#web-maps";
import {
  buildRouteRequest,
  frameStops,
  GoogleMapsProvider,
  GoogleMapView,
  useDashedPolyline,
  useGoogleMapsLoader,
  useRoutePolylines,
} from "#web-maps/google";
import { type MarkerClusterOptions, useAdvancedMarkers } from "#web-maps/markers";
import { useDriverVehicleIcons } from "../data/use-driver-vehicle-icons";
import { orderMapStops } from "../rules/dispatch-map";
import { dispatchWebMapMarkers, type WebMapDriver } from "../rules/web-map-markers";
import { DispatchMapOverlays, type DispatchMapProps } from "./dispatch-map-overlays";

export type DispatchWebMapProps = Omit<DispatchMapProps, "drivers"> & {
  drivers: readonly WebMapDriver[];
  organizationId: string;
  apiKey: string;
  mapId?: string | undefined;
};

/** More lines than this nobody can tell apart. */
const MAX_TOUR_ROUTES = 24;
const ZOOM = 12;

/**
 * The maps library places this content itself, so it is built as a plain DOM element and not as
 * JSX.
 */
const CLUSTERS: MarkerClusterOptions = {
  radius: 40,
  maxZoom: 15,
  renderContent(count) {
    const element = document.createElement("span");
    element.className =
      "flex size-7 items-center justify-center rounded-full border-2 border-white bg-trovela-blue font-semibold text-white text-xs";
    element.textContent = String(count);
    return element;
  },
};

/** The dispatch map in browsers, drawn by the maps service. */
export function DispatchWebMap({ apiKey, ...map }: DispatchWebMapProps) {
  return (
    <GoogleMapsProvider apiKey={apiKey}>
      <LoadedWebMap {...map} />
    </GoogleMapsProvider>
  );
}

function LoadedWebMap(props: Omit<DispatchWebMapProps, "apiKey">) {
  const { drivers, orders, tours, pins, routePreviewStops, selectedDriverId, selectedOrderId, showOrderDropoffs } =
    props;
  const { mapCenter, frameKey, focus, legend, organizationId, mapId, onMapClick, onMarkerClick, children } = props;
  const t = useSomeTranslations("", "book.mapError", "dashboardPlaceOrder.mapLoading");
  const tStop = useTranslations("orderStopList");
  const { isLoaded, loadError } = useGoogleMapsLoader();
  const [map, setMap] = useState<google.maps.Map>();
  const [hoveredOrderId, setHoveredOrderId] = useState<string | null>(null);
  // The time is an input of the markers, so they are built anew each time it changes, even when no
  // order or driver has.
  const nowMs = useNow();
  const badgeIcons = useDriverVehicleIcons(organizationId);
  const labels = useMemo(
    () => ({ pickup: tStop("stopLabelPickup"), stop: tStop("stopLabelMid"), dropoff: tStop("stopLabelDropoff") }),
    [tStop],
  );
  // Calls the latest onMarkerClick without being a dependency of the memo below. A parent that
  // passes a new function on each render therefore does not cause all markers to be rebuilt.
  const clickMarker = useEffectEvent(onMarkerClick);

  const markers = useMemo(
    () =>
      dispatchWebMapMarkers({
        drivers,
        orders,
        tours,
        pins,
        routePreviewStops,
        selectedDriverId,
        selectedOrderId,
        showOrderDropoffs,
        nowMs,
        badgeIcons,
        labels,
        onMarkerClick: (type, id) => clickMarker(type, id),
        onOrderHover: setHoveredOrderId,
      }),
    [
      drivers,
      orders,
      tours,
      pins,
      routePreviewStops,
      selectedDriverId,
      selectedOrderId,
      showOrderDropoffs,
      nowMs,
      badgeIcons,
      labels,
    ],
  );
  useAdvancedMarkers(map, markers, CLUSTERS);
  useRoutePolylines(map, useTourRoutes(tours));
  // Hovering wins over selection: with order A hovered and B selected, A is previewed, and B again
  // once the hovered id is null.
  const previewed = orders.find(({ id }) => id === (hoveredOrderId ?? selectedOrderId));
  // An order that belongs to a tour gets no dashed line. The path is then empty instead of the
  // hook being skipped, since hooks must run on each render.
  const previewPath = previewed && !previewed.tourId ? orderMapStops(previewed) : [];
  useDashedPolyline(
    map,
    previewPath.map(({ latitude: lat, longitude: lng }) => ({ lat, lng })),
    { strokeColor: STOP_COLOR },
  );

  // Reads the newest markers without making them a dependency of the effect. Otherwise each driver
  // who moves would reset the camera while the user looks elsewhere.
  const frame = useEffectEvent((target: google.maps.Map) => {
    const places = markers.map(({ position: { lat, lng } }) => ({ latitude: lat, longitude: lng }));
    frameStops(
      target,
      places.map((place) => ({ ...place, type: "stop", address: "" })),
    );
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: everything is shown anew when the key says so.
  useEffect(() => {
    if (map) frame(map);
  }, [map, frameKey]);
  // Declared after the framing effect, so when both run in the same commit the focus is applied
  // second. A missing zoom, or one of 0, leaves the zoom as it is.
  useEffect(() => {
    if (!map || !focus) return;
    map.setCenter({ lat: focus.lat, lng: focus.lng });
    if (focus.zoom) map.setZoom(focus.zoom);
  }, [map, focus]);

  // Must stay below all the hooks, which have to run in the same order whether or not the library
  // has loaded.
  if (!isLoaded) {
    return (
      <p
        role="status"
        className="flex size-full items-center justify-center bg-trovela-creme text-sm text-trovela-grey"
      >
        {loadError ? t("book.mapError") : t("dashboardPlaceOrder.mapLoading")}
      </p>
    );
  }
  return (
    <div className="relative size-full">
      <GoogleMapView
        center={mapCenter ?? DEFAULT_MAP_CENTER}
        zoom={ZOOM}
        options={{ disableDefaultUI: true, keyboardShortcuts: true, mapId }}
        reuse
        onLoad={setMap}
        onUnmount={() => setMap(undefined)}
        onClick={onMapClick}
      />
      <DispatchMapOverlays {...props} legend={markers.length > 0 && legend} />
      {children}
    </div>
  );
}

/**
 * Cuts the list before any request is built: of 30 tours the first 24 in the given order are
 * considered. The memo keeps the same array until tours changes.
 */
function useTourRoutes(tours: DispatchWebMapProps["tours"]) {
  return useMemo(
    () =>
      tours.slice(0, MAX_TOUR_ROUTES).flatMap(({ id, color, stops }) => {
        const request = buildRouteRequest(stops.map(({ lat, lng }) => ({ latitude: lat, longitude: lng })));
        // The empty array makes flatMap drop a tour for which no request could be built.
        return request ? { id, color, request } : [];
      }),
    [tours],
  );
}
