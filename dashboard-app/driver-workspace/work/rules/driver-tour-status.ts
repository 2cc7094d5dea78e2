import type { OrderLifecyclePhase } from "#app/orders";
import { currentTourStop, nextTourStop, type TourState, tourStatusPresentation } from "#app/tours";
import type { Tour, TourStop } from "#sdk/gen/orders/v1/tour_pb";

export type DriverTourStatus =
  "takeover_open" | "change_open" | "assigned" | "in_transit" | "awaiting_dispatch" | "completed" | "cancelled";

const statuses: Partial<Record<OrderLifecyclePhase, DriverTourStatus>> = {
  assigned: "assigned",
  headingToPickup: "in_transit",
  atPickup: "in_transit",
  inTransit: "in_transit",
  completed: "completed",
  cancelled: "cancelled",
};

/** Where a tour stands, as its driver says it: what his dispatcher has yet to do is all one to him. */
export function driverTourStatus(state: TourState): DriverTourStatus {
  const { internalKey } = tourStatusPresentation(state);
  if (internalKey === "assignedUnacknowledged") {
    return state.kind === "change_unacknowledged" ? "change_open" : "takeover_open";
  }
  return statuses[internalKey] ?? "awaiting_dispatch";
}

/** Where a driver goes now: past a stop that was not possible, while his dispatcher decides about it. */
export const driverTourStop = (tour: Tour): TourStop | undefined => nextTourStop(tour) ?? currentTourStop(tour);
