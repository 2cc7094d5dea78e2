/*
 * Shows the stops of an order as markers with the driving route through them, and lets the user
 * place one stop with a pin. GoogleOrderMap sets up the provider, and LoadedOrderMap sits inside
 * it because it reads the load state from there. The map arrives through onLoad and is kept in
 * state, from where the hooks for markers, route, framing and pin receive it. While a stop is
 * being placed its marker is hidden and the framing pauses, so that the map isn't pulled away from
 * the pin.
 */
import { useEffect, useMemo, useState } from "react";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { DEFAULT_MAP_CENTER } from "../map-center";
import { OPEN_STOP_COLOR, STOP_COLOR } from "../map-colors";
import type { AdvancedMarkerSpec } from "../markers/marker-layer";
import { useAdvancedMarkers } from "../markers/use-advanced-markers";
import { findPinnedStop, type OrderMapProps, type OrderMapStop } from "../order-map/order-map-stop";
import { StopPinOverlay } from "../order-map/stop-pin-overlay";
import { buildRouteRequest } from "./driving-routes";
import { GoogleMapView } from "./google-map-view";
import { GoogleMapsProvider, useGoogleMapsLoader } from "./google-maps-provider";
import { frameStops } from "./order-map-framing";
import { useComputeRoute } from "./use-compute-route";
import { useWebStopPin } from "./use-web-stop-pin";

const START_ZOOM = 12;
const LETTERS = { pickup: "P", dropoff: "D", stop: "" };

type GoogleOrderMapProps = OrderMapProps & { apiKey?: string; mapId?: string };

/** The route of an order in a browser, drawn by the maps service. */
export function GoogleOrderMap({ apiKey, ...map }: GoogleOrderMapProps) {
  return (
    <GoogleMapsProvider apiKey={apiKey}>
      <LoadedOrderMap {...map} />
    </GoogleMapsProvider>
  );
}

function LoadedOrderMap({ stops, stopPin, lookupAddress, displayAddress, mapId }: Omit<GoogleOrderMapProps, "apiKey">) {
  const t = useTranslations();
  const { isLoaded, loadError } = useGoogleMapsLoader();
  const [map, setMap] = useState<google.maps.Map>();
  const stopId = stopPin?.stopId;
  // Depends on the id and not on the stopPin object, so a new object for the same stop leaves
  // pinned and the marker specs below unchanged.
  const pinned = useMemo(() => findPinnedStop(stops, stopId), [stops, stopId]);
  const pin = useWebStopPin({
    map,
    isLoaded,
    target: pinned?.stop,
    lookupAddress,
    onConfirm: (id, candidate) => stopPin?.onPlace(id, candidate),
  });

  const onSupportChange = stopPin?.onSupportChange;
  useEffect(() => onSupportChange?.(true), [onSupportChange]);

  useAdvancedMarkers(
    map,
    useMemo(() => stopMarkers(stops, pinned?.stop.id), [stops, pinned]),
  );

  // The request is a new object on every render, which needs no memo because useComputeRoute
  // compares requests by value.
  const route = useComputeRoute(map, buildRouteRequest(stops));
  const routeFailure = route.error && t("dashboardPlaceOrder.routeCalculationFailed");
  // Depends on the text, so a render with the same failure raises no second toast. A changed
  // request clears the error first, so its own failure is reported again.
  useEffect(() => {
    if (routeFailure) toast.error(routeFailure, { id: "route-calculation-error" });
  }, [routeFailure]);

  const isPlacing = pinned !== undefined;
  // The framing compares places by value: an equal list built anew gives the same text and leaves
  // the map where the user moved it. When placing ends, isPlacing changes and the route is framed
  // again.
  const view = JSON.stringify(stops.map(({ id, latitude, longitude }) => [id, latitude, longitude]));
  // biome-ignore lint/correctness/useExhaustiveDependencies: only other places move the map, not another list of them.
  useEffect(() => {
    if (map && isLoaded && !isPlacing) frameStops(map, stops);
  }, [map, isLoaded, isPlacing, view]);

  // Hooks must run in the same order on every render, so this early return has to stay below them.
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
        center={DEFAULT_MAP_CENTER}
        zoom={START_ZOOM}
        options={{
          disableDefaultUI: true,
          zoomControl: false,
          fullscreenControl: false,
          streetViewControl: false,
          mapTypeControl: false,
          keyboardShortcuts: true,
          mapId,
        }}
        reuse
        onLoad={setMap}
        onUnmount={() => setMap(undefined)}
        onClick={pinned && pin.handleMapClick}
      />
      {pinned && (
        <StopPinOverlay
          number={pinned.number}
          type={pinned.stop.type}
          address={pin.candidate && displayAddress(pin.candidate.address)}
          state={pin.state}
          onConfirm={pin.confirm}
          onCancel={stopPin?.onCancel}
        />
      )}
    </div>
  );
}

/**
 * Numbers come from the index in the full list, so unknown places leave gaps: if the second of
 * three stops has no coordinates, the others still show 1 and 3.
 */
function stopMarkers(stops: readonly OrderMapStop[], pinnedId: string | undefined): AdvancedMarkerSpec[] {
  return stops.flatMap(({ id, type, address, latitude: lat, longitude: lng }, index) => {
    // The check for a set id matters when nothing is pinned: undefined would equal undefined and
    // hide every stop without an id.
    if (lat === undefined || lng === undefined || (id && id === pinnedId)) return [];
    // With an address the label is the number. Without one, a pickup shows P, a dropoff D, and a
    // stop between them an empty circle in the color for open stops.
    return {
      key: id ?? `stop-${index}`,
      position: { lat, lng },
      title: address || type,
      content: {
        type: "circle",
        label: address ? String(index + 1) : LETTERS[type],
        bgColor: type === "stop" && !address ? OPEN_STOP_COLOR : STOP_COLOR,
      },
    };
  });
}
