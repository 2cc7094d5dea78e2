import { useCallback } from "react";
import { useLocale, useSurface } from "#ui/environment";
import { cn } from "#ui/foundation";
import type { OrderMapStop, StopPinRequest } from "#web-maps/order-map";
import { getDashboardRuntimeConfig, isDashboardRuntimeConfigured } from "../config/dashboard-runtime-config";
import { createLazyClientComponent } from "../platform/lazy-client-component";
import { normalizeDisplayAddress } from "./location";
import { requestGeocode } from "./maps-client";

// Each surface loads its own map only. Browsers without a key for the maps service take the desktop's.
const DesktopOrderMap = createLazyClientComponent(() =>
  import("#web-maps/order-map").then((maps) => maps.DesktopOrderMap),
);

const GoogleOrderMap = createLazyClientComponent(() =>
  import("#web-maps/google/order-map").then((maps) => maps.GoogleOrderMap),
);

type MapContainerProps = {
  /** In the order of the route. Keep the value as long as no stop changes. */
  stops: readonly OrderMapStop[];
  className?: string;
  stopPin?: StopPinRequest;
};

/** The map beside an order form: its stops, the route between them, and a pin to place one of them. */
export function MapContainer({ stops, className, stopPin }: MapContainerProps) {
  const surface = useSurface();
  const language = useLocale();
  const lookupAddress = useCallback(
    async (lat: number, lng: number, signal: AbortSignal) => {
      const { results = [], result } = await requestGeocode({ kind: "coordinates", lat, lng, language }, signal);
      return (results[0] ?? result)?.formatted_address ?? undefined;
    },
    [language],
  );
  const { apiKey, mapId } = googleMapsSettings();
  const map = { stops, stopPin, lookupAddress, displayAddress: normalizeDisplayAddress };
  return (
    <div className={cn("h-[250px] w-full overflow-hidden sm:h-[300px] lg:h-[480px]", className)}>
      {surface === "web" && apiKey ? (
        <GoogleOrderMap {...map} apiKey={apiKey} mapId={mapId} />
      ) : (
        <DesktopOrderMap {...map} />
      )}
    </div>
  );
}

function googleMapsSettings(): { apiKey?: string; mapId?: string } {
  if (!isDashboardRuntimeConfigured()) return {};
  const { googleMapsBrowserKey: apiKey, googleMapsMapId: mapId } = getDashboardRuntimeConfig();
  return { apiKey, mapId };
}
