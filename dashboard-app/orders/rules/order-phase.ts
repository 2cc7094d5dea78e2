/*
 * Settles on one phase for an order from two sources: the state that the dispatch reports, and
 * what status, tracking stage, driver and partner imply. The second is worked out every time,
 * since it fills in where the dispatch is silent and tells how far an order with an issue has
 * come. The phase that wins then decides the progress shown beside it.
 */
import { DriverTourState } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type OrderProgress, orderStatusTone, segmentsReached, type TrackedStatus } from "./order-progress";
import { type OrderStatusKey, type TrackingStageKey, trackingStageKey } from "./order-status";

/** Where a fleet's own order stands, as its dispatchers say it. */
export type OrderLifecyclePhase =
  | "needsAssignment"
  | "assignedUnacknowledged"
  | "assigned"
  | "headingToPickup"
  | "atPickup"
  | "inTransit"
  | "exception"
  | "completed"
  | "cancelled"
  | "partnerOffered"
  | "partnerAccepted";

export type OrderPhaseInput = TrackedStatus & {
  /** What the platform's dispatch says about the order. */
  internalOpsState?: DriverTourState;
  hasAssignedDriver?: boolean;
  assignmentAcknowledged?: boolean;
  /** The order lies with a partner who has not named a driver. */
  partnerWait?: "offered" | "accepted" | (string & {}) | null;
  /** The fleet has taken a marketplace order and still looks for a driver. */
  fleetClaimAwaitingDriver?: boolean;
};

export type OrderPhase = OrderProgress & {
  key: OrderLifecyclePhase;
  statusKey: OrderStatusKey;
  trackingStageKey?: TrackingStageKey;
};

/**
 * UNSPECIFIED has no entry on purpose of the lookup below: a missing state finds nothing, and the
 * derived phase takes its place.
 */
const phasesByOpsState = new Map<number, OrderLifecyclePhase>([
  [DriverTourState.UNASSIGNED, "needsAssignment"],
  [DriverTourState.ASSIGNED_UNACKNOWLEDGED, "assignedUnacknowledged"],
  [DriverTourState.ASSIGNED_ACKNOWLEDGED, "assigned"],
  [DriverTourState.EN_ROUTE_TO_PICKUP, "headingToPickup"],
  [DriverTourState.AT_PICKUP, "atPickup"],
  [DriverTourState.IN_TRANSIT, "inTransit"],
  [DriverTourState.EXCEPTION, "exception"],
  [DriverTourState.COMPLETED, "completed"],
  [DriverTourState.CANCELLED, "cancelled"],
]);

/** The dispatch's word counts; only the wait for a partner is something that it does not know. */
export function resolveOrderLifecyclePhase(order: OrderPhaseInput): OrderPhase {
  const { statusKey } = orderStatusTone(order.status);
  const stage = trackingStageKey(order.trackingStage);
  const derived = derivePhase(order, statusKey, stage);
  const reported = phasesByOpsState.get(order.internalOpsState ?? DriverTourState.UNSPECIFIED);
  const waitsForPartner = derived === "partnerOffered" || derived === "partnerAccepted";
  // An order offered to a partner that the dispatch reports as unassigned becomes
  // "partnerOffered". Once the dispatch reports a driver, its word wins over the partner's wait.
  const key = reported && !(reported === "needsAssignment" && waitsForPartner) ? reported : derived;
  return {
    key,
    statusKey,
    trackingStageKey: stage,
    // An issue stops the transport where it is.
    ...(key === "exception"
      ? { ...phaseProgress(derived, stage), activeSegmentPaused: true }
      : phaseProgress(key, stage)),
  };
}

function derivePhase(
  order: OrderPhaseInput,
  status: OrderStatusKey,
  stage: TrackingStageKey | undefined,
): OrderLifecyclePhase {
  // An ended order comes first, so a tracking stage left over from the road cannot bring it back.
  // The stages at the pickup go before the status, which may already say "in_transit".
  if (status === "cancelled" || status === "completed") return status;
  if (stage === "driver_en_route_to_pickup") return "headingToPickup";
  if (stage === "at_pickup") return "atPickup";
  if (status === "in_transit" || stage === "en_route" || stage === "at_waypoint") return "inTransit";
  if (order.hasAssignedDriver) return order.assignmentAcknowledged ? "assigned" : "assignedUnacknowledged";
  if (order.partnerWait === "offered") return "partnerOffered";
  if (order.partnerWait === "accepted") return "partnerAccepted";
  // Has to stand before the last line, which would call an accepted order "assigned" although the
  // fleet still looks for a driver.
  if (order.fleetClaimAwaitingDriver) return "needsAssignment";
  return status === "accepted" || stage === "driver_assigned" ? "assigned" : "needsAssignment";
}

function phaseProgress(phase: OrderLifecyclePhase, stage: TrackingStageKey | undefined): OrderProgress {
  switch (phase) {
    case "completed":
      return segmentsReached(4);
    case "cancelled":
    case "assigned":
      return segmentsReached(1);
    case "headingToPickup":
      return segmentsReached(2, 1);
    case "atPickup":
      return segmentsReached(2);
    case "inTransit":
      return segmentsReached(3, 2, stage === "at_waypoint");
    default:
      // Takes the phases in which no driver has confirmed yet. "exception" does not come here,
      // because its progress is asked for with the derived phase: an issue at the pickup keeps the
      // progress of "atPickup".
      return segmentsReached(1, 0);
  }
}
