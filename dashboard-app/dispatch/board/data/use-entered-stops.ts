import { useMemo } from "react";
import { usePlaceOrderForm } from "#app/order-creation";
import { hasValidCoordinates } from "#app/runtime";
import type { MapPreviewStop } from "../rules/dispatch-map";

/** The stops of the order that is being entered beside the map, as soon as their places are known. */
export function useEnteredStops(isEntering: boolean): readonly MapPreviewStop[] {
  const { stops } = usePlaceOrderForm();
  const placed = isEntering ? stops.filter(hasValidCoordinates) : [];
  // Most of what is typed into the form changes nothing here.
  const entered = JSON.stringify(
    placed.map(
      ({ id, latitude, longitude, type, address }): MapPreviewStop => ({ id, latitude, longitude, type, address }),
    ),
  );
  return useMemo(() => JSON.parse(entered), [entered]);
}
