import { useMemo } from "react";
import { MapContainer } from "#app/runtime";
import type { OrderStop } from "../rules/order-stop";
import { isStopArea, withExactSpot } from "../rules/stop-place";
import { focusStopAddress } from "./stops/stop-focus";

type OrderRouteMapProps = {
  stops: readonly OrderStop[];
  onChange: (stops: OrderStop[]) => void;
  /** The stop whose exact spot the user points out. */
  placedStopId: string | null;
  onPlace: (stopId: string | null) => void;
  /** Whether the map can be used for it; unknown until the map is there. */
  onPlaceSupportChange: (isSupported: boolean) => void;
};

const toMapStop = ({ id, type, address, latitude, longitude, locationPrecision }: OrderStop) => ({
  id,
  type,
  address,
  ...(latitude !== undefined && { latitude }),
  ...(longitude !== undefined && { longitude }),
  ...(locationPrecision === "area" && { locationPrecision: "area" as const }),
});

/** The route beside the form. A stop that is only a town or a street gets its exact spot here. */
export function OrderRouteMap({ stops, onChange, placedStopId, onPlace, onPlaceSupportChange }: OrderRouteMapProps) {
  const mapStops = useMemo(() => stops.map(toMapStop), [stops]);
  return (
    <MapContainer
      stops={mapStops}
      className="h-full sm:h-full lg:h-full"
      stopPin={{
        stopId: placedStopId,
        onPlace: (id, place) => {
          const placed = stops.map((stop) => (stop.id === id ? withExactSpot(stop, place) : stop));
          onChange(placed);
          onPlace(placed.find(isStopArea)?.id ?? null);
          focusStopAddress(id);
        },
        onCancel: () => onPlace(null),
        onSupportChange: onPlaceSupportChange,
      }}
    />
  );
}
