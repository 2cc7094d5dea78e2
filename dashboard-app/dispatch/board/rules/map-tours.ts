import { formatTourLabel } from "#app/orders";
import { hasValidCoordinates } from "#app/runtime";
import { tourColor, tourOrderIds, tourStopNumbers } from "#app/tours";
import { type Tour, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { MapTour } from "./dispatch-map";

/** A tour with what the map shows of it, and how many of its stops lie nowhere. */
export type BoardTour = MapTour & { tour: Tour; unresolvedStopCount: number };

const isOver = ({ status }: Tour) => status === TourStatus.COMPLETED || status === TourStatus.CANCELLED;

/** The tours that dispatchers still have an eye on. */
export function toBoardTours(tours: readonly Tour[]): BoardTour[] {
  return tours
    .filter((tour) => !isOver(tour))
    .map((tour) => {
      const numbers = tourStopNumbers(tour);
      const places = tour.stops.filter(({ resolvedLocation }) => hasValidCoordinates(resolvedLocation));
      return {
        id: tour.id,
        // Beside its colour, a name is enough.
        label: tour.label.trim() || formatTourLabel(tour),
        color: tourColor(tour.id),
        orderIds: tourOrderIds(tour),
        stops: places
          .toSorted((a, b) => a.sequence - b.sequence)
          .map(({ stopId, orderId, resolvedLocation }) => ({
            stopId,
            orderId,
            lat: resolvedLocation?.latitude ?? 0,
            lng: resolvedLocation?.longitude ?? 0,
            number: numbers.get(stopId),
            address: resolvedLocation?.address,
          })),
        tour,
        unresolvedStopCount: tour.stops.length - places.length,
      };
    });
}
