import { StopAttemptResolution } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { type StopAttempt, type Tour, type TourStop, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { nextTourStop } from "./tour-stops";

export type StopDecision = { stop: TourStop; attempt: StopAttempt };

/** The stops that were not possible and wait for a dispatcher. */
export function decisionNeededStops({ stops }: Pick<Tour, "stops">): StopDecision[] {
  return stops.flatMap((stop) => {
    const attempt = stop.latestAttempt;
    const isOpen = stop.status === TourStopStatus.FAILED && attempt?.resolution === StopAttemptResolution.UNSPECIFIED;
    return isOpen ? [{ stop, attempt }] : [];
  });
}

/** Where goods go back to their sender. */
export function returnWaypointIds({ stops }: Pick<Tour, "stops">): Set<string> {
  return new Set(stops.map(({ latestAttempt }) => latestAttempt?.returnWaypointId.trim() ?? "").filter(Boolean));
}

/** What a tour is about right now: a stop to decide on, else the next one. */
export const currentTourStop = (tour: Tour): TourStop | undefined =>
  decisionNeededStops(tour)[0]?.stop ?? nextTourStop(tour);
