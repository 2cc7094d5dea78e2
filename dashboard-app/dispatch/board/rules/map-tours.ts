import { formatTourLabel } from "#app/orders";
import { DISPLAY_TIME_ZONE, hasValidCoordinates } from "#app/runtime";
import { decisionNeededStops, tourColor, tourOrderIds, tourPlanningDateKey, tourStopNumbers } from "#app/tours";
import { type Tour, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { MapTour } from "./dispatch-map";

/** A tour with what the map shows of it, and how many of its stops lie nowhere. */
export type BoardTour = MapTour & { tour: Tour; unresolvedStopCount: number };

const isOver = ({ status }: Tour) => status === TourStatus.COMPLETED || status === TourStatus.CANCELLED;

/** What dispatchers still have an eye on: the day's tours, and whoever is on the road since a day before. */
export const isWatched = (tour: Tour, today: string): boolean =>
  tour.status === TourStatus.DISPATCHED ||
  tour.status === TourStatus.IN_PROGRESS ||
  (!isOver(tour) && tourPlanningDateKey(tour, DISPLAY_TIME_ZONE) === today);

/** A driver who stands before a closed door waits for an answer. */
const waitsForDecision = (tour: Tour): boolean => decisionNeededStops(tour).length > 0;

/** The orders at whose stops somebody has to decide how it goes on. */
export const stuckOrderIds = (tours: readonly Tour[]): ReadonlySet<string> =>
  new Set(tours.flatMap((tour) => decisionNeededStops(tour).map(({ stop }) => stop.orderId)));

/** Tours as the map shows them, first those that wait for a dispatcher. */
export function toBoardTours(tours: readonly Tour[]): BoardTour[] {
  return tours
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
    })
    .sort((a, b) => Number(waitsForDecision(b.tour)) - Number(waitsForDecision(a.tour)));
}
