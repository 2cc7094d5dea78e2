/*
 * Turns the punctuality reported for an arrival into an outcome with a tone, a time and minutes
 * for display. punctualityOfStop finds a stop's arrival by waypoint index and leaves the rest to
 * punctualityOfArrival; both give null when there is nothing to tell.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  type OrderWaypointTimeWindow,
  type WaypointArrival,
  WaypointArrivalPunctuality,
} from "#sdk/gen/orders/v1/order_pb";

export type ArrivalPunctuality = {
  /**
   * Tells the side of the window, since minutesOutside has lost its sign.
   */
  outcome: "onTime" | "early" | "late";
  tone: "positive" | "warning" | "negative";
  arrivedAt: Date;
  /** How far outside the agreed window. */
  minutesOutside: number;
  toleranceMinutes: number;
};

const outcomes = new Map<number, Pick<ArrivalPunctuality, "outcome" | "tone">>([
  [WaypointArrivalPunctuality.ON_TIME, { outcome: "onTime", tone: "positive" }],
  [WaypointArrivalPunctuality.EARLY, { outcome: "early", tone: "warning" }],
  [WaypointArrivalPunctuality.LATE, { outcome: "late", tone: "negative" }],
]);

/** Whether somebody came in time; the platform decides it at the first report of his arrival. */
export function punctualityOfArrival(arrival: WaypointArrival | undefined): ArrivalPunctuality | null {
  // A punctuality without a row in the table gives undefined, just like a missing arrival.
  const outcome = arrival && outcomes.get(arrival.punctuality);
  // A known outcome without a time of arrival also gives null, so a result always has a date.
  if (!outcome || !arrival.arrivedAt) return null;
  return {
    ...outcome,
    arrivedAt: timestampDate(arrival.arrivedAt),
    minutesOutside: Math.abs(arrival.deviationMinutes),
    toleranceMinutes: arrival.toleranceMinutes,
  };
}

/**
 * The first entry with this index counts.
 */
export function punctualityOfStop(
  arrivals: readonly Pick<OrderWaypointTimeWindow, "waypoint" | "arrival">[],
  waypointIndex: number,
): ArrivalPunctuality | null {
  return punctualityOfArrival(arrivals.find(({ waypoint }) => waypoint?.index === waypointIndex)?.arrival);
}
