import { useCallback } from "react";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";
import type { OrderMapStop, StopPinRequest } from "#web-maps/order-map";
import { createLazyClientComponent } from "../platform/lazy-client-component";
import { normalizeDisplayAddress } from "./location";
import { requestGeocode } from "./maps-client";

const DesktopOrderMap = createLazyClientComponent(() =>
  import("#web-maps/order-map").then((maps) => maps.DesktopOrderMap),
);

type MapContainerProps = {
  /** In the order of the route. Keep the value as long as no stop changes. */
  stops: readonly OrderMapStop[];
  className?: string;
  stopPin?: StopPinRequest;
};

/** The map beside an order form: its stops, the route between them, and a pin to place one of them. */
export function MapContainer({ stops, className, stopPin }: MapContainerProps) {
  const language = useLocale();
  const lookupAddress = useCallback(
    async (lat: number, lng: number, signal: AbortSignal) => {
      const { results = [], result } = await requestGeocode({ kind: "coordinates", lat, lng, language }, signal);
      return (results[0] ?? result)?.formatted_address ?? undefined;
    },
    [language],
  );
  return (
    <div className={cn("h-[250px] w-full overflow-hidden sm:h-[300px] lg:h-[480px]", className)}>
      <DesktopOrderMap
        stops={stops}
        stopPin={stopPin}
        lookupAddress={lookupAddress}
        displayAddress={normalizeDisplayAddress}
      />
    </div>
  );
}
