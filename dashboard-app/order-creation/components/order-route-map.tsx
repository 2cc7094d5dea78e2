import { useMemo } from "react";
import { MapContainer } from "#app/runtime";
import type { OrderStop } from "../rules/order-stop";
import { withExactSpot } from "../rules/stop-place";

type OrderRouteMapProps = {
  stops: readonly OrderStop[];
  onChange: (stops: OrderStop[]) => void;
  /** The stop whose exact spot the user points out. */
  placedStopId: string | null;
  onPlaced: () => void;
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
export function OrderRouteMap({ stops, onChange, placedStopId, onPlaced }: OrderRouteMapProps) {
  const mapStops = useMemo(() => stops.map(toMapStop), [stops]);
  return (
    <MapContainer
      stops={mapStops}
      className="h-full sm:h-full lg:h-full"
      stopPin={{
        stopId: placedStopId,
        onPlace: (id, place) => {
          onChange(stops.map((stop) => (stop.id === id ? withExactSpot(stop, place) : stop)));
          onPlaced();
        },
        onCancel: onPlaced,
      }}
    />
  );
}
