import { isOpenCashStop } from "#app/order-creation";
import {
  isOpenOrderStatus,
  nextExternalExecutionStep,
  routeStops,
  routeWaypointIndexOf,
  waypointIdAt,
  waypointPeople,
} from "#app/orders";
import { driverStopWorkState, isStopGroupStarted } from "#app/tours";
import type { ContactInfo } from "#sdk/gen/common/v1/types_pb";
import {
  type Order,
  OrderExecutionAction,
  OrderOrigin,
  type OrderRouteProgress,
  type OrderRouteRevision,
  type OrderWaypoint,
  ProofOfDeliveryCheckpointStatus,
  type ProofOfDeliveryRecord,
  WaypointEventKind,
  WaypointKind,
  WaypointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import { type Tour, type TourStop, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";

/** A stop of an order's route. */
export type WaypointReference = Pick<OrderWaypoint, "kind" | "index" | "waypointId">;

/** What a driver needs to know of his order, as one reading. */
export type DriverExecutionSnapshot = {
  order: Order;
  progress: OrderRouteProgress | undefined;
  proof: ProofOfDeliveryRecord;
  /** The route has changed since he took the order over. */
  routeAcknowledgmentRequired: boolean;
  /** How many stops the route had that he took over; unknown when nobody has changed it. */
  stopsBeforeChange?: number | undefined;
};

export const waypointKey = ({ kind, index, waypointId }: WaypointReference): string => `${kind}/${index}/${waypointId}`;

export const isSameWaypoint = (one: WaypointReference | undefined, other: WaypointReference | undefined): boolean =>
  one !== undefined && other !== undefined && waypointKey(one) === waypointKey(other);

export type DriverWaypoint = WaypointReference & {
  address: string;
  contact: Pick<ContactInfo, "name" | "phone" | "email"> | undefined;
  note: string;
};

/** The stops of an order with what the driver has to know there. */
export function driverWaypoints(order: Order): DriverWaypoint[] {
  const kinds = { pickup: WaypointKind.PICKUP, stop: WaypointKind.STOP, dropoff: WaypointKind.DROPOFF };
  const stops = routeStops(order).map((stop) => ({ ...stop, ...waypointPeople(order, stop.waypointIndex) }));
  const { contact: booker } = order;
  // The order may have taken its contact from a later stop. He is not whom to ask for at the pickup.
  const isElsewhere = stops.some(({ contact }) => contact?.name === booker?.name && contact?.phone === booker?.phone);
  return stops.map(({ type, waypointIndex: index, location, contact, details }) => ({
    kind: kinds[type],
    index,
    waypointId: waypointIdAt(order, index),
    address: location?.address ?? "",
    contact: contact ?? (index === 0 && !isElsewhere ? booker : undefined),
    note: details ?? "",
  }));
}

/** Changed routes of tours are taken over with the tour. */
export const hasOwnRouteRevisions = ({ tourId, assignment }: Order): boolean =>
  !tourId.trim() && assignment?.acknowledgedAt !== undefined;

export const isRouteAcknowledgmentRequired = (revisions: readonly OrderRouteRevision[]): boolean =>
  revisions.some(({ driverAckRequired, driverAcknowledgedAt }) => driverAckRequired && !driverAcknowledgedAt);

/** How many stops the route had that the driver knows. */
export const stopsBeforeRouteChange = (revisions: readonly OrderRouteRevision[]): number | undefined =>
  revisions
    .filter((revision) => !isRouteAcknowledgmentRequired([revision]))
    .reduce<OrderRouteRevision | undefined>(
      (known, revision) => (known && known.revision > revision.revision ? known : revision),
      undefined,
    )?.totalWaypoints;

/** Whether an arrival counts only at the stop itself. A fleet decides so for its own orders; for others it always holds. */
export const isArrivalChecked = ({ order, proof }: Pick<DriverExecutionSnapshot, "order" | "proof">): boolean =>
  order.origin !== OrderOrigin.FLEET_INTERNAL || proof.policy?.arrivalLocationCheckDisabled === false;

/** Where a driver stands on the tour of his order. */
export type DriverTourStep =
  | { kind: "loading" | "ended" | "waiting" }
  | { kind: "turn"; next: TourStop }
  | { kind: "takeover"; changed: boolean; key: string }
  | { kind: "work"; stop: TourStop; waypoint: WaypointReference; arrived: boolean; atPlace: boolean };

export function driverTourStep(order: Order, tour: Tour | undefined): DriverTourStep {
  if (!tour) return { kind: "loading" };
  const state = driverStopWorkState(tour, order.id);
  if (state.kind === "takeover") {
    return { kind: "takeover", changed: state.changed, key: `${tour.id}:${tour.releasedRevision}` };
  }
  if (!("stop" in state)) return state;
  if (state.kind === "other_stop") return { kind: "turn", next: state.stop };
  const { stop } = state;
  if (!stop.waypoint) return { kind: "loading" };
  const { kind, waypointId, index } = stop.waypoint;
  return {
    kind: "work",
    stop,
    waypoint: { kind, waypointId, index: routeWaypointIndexOf(order, waypointId) ?? index },
    arrived: stop.status === TourStopStatus.ARRIVED,
    atPlace: stop.status === TourStopStatus.PLANNED && isStopGroupStarted(tour, stop),
  };
}

export type DriverNextAction = {
  action?: "acknowledge" | "arrived" | "complete" | undefined;
  /** The stop that the action is about. */
  next?: WaypointReference | undefined;
  tourStep?: DriverTourStep | undefined;
};

const actionNames = {
  [OrderExecutionAction.ACKNOWLEDGE]: "acknowledge",
  [OrderExecutionAction.ARRIVED]: "arrived",
  [OrderExecutionAction.COMPLETED]: "complete",
} as const;

/** What a driver does next. On a tour, the tour decides which stop comes first. */
export function driverNextAction(
  snapshot: DriverExecutionSnapshot | undefined,
  tour: Tour | undefined,
): DriverNextAction {
  if (!snapshot) return {};
  const { order, progress, routeAcknowledgmentRequired } = snapshot;
  const isOpen = isOpenOrderStatus(order.status);
  if (order.tourId.trim() && isOpen) {
    const tourStep = driverTourStep(order, tour);
    if (tourStep.kind !== "work") return { tourStep };
    return { tourStep, next: tourStep.waypoint, action: tourStep.arrived ? "complete" : "arrived" };
  }
  if (!isOpen) return {};
  const step = nextExternalExecutionStep({
    $typeName: "orders.v1.OrderExecution",
    assignmentAcknowledged: order.assignment?.acknowledgedAt !== undefined && !routeAcknowledgmentRequired,
    routeProgress: progress,
  });
  return { next: progress?.nextWaypoint, action: step && actionNames[step.action] };
}

/** Whether an order shows what its driver has reported of a stop. */
export const isReported = (
  { progress }: Pick<DriverExecutionSnapshot, "progress">,
  waypoint: WaypointReference,
  kind: WaypointEventKind,
): boolean =>
  (kind === WaypointEventKind.ARRIVED && isSameWaypoint(progress?.lastArrivedWaypoint, waypoint)) ||
  (progress?.waypoints ?? []).some(
    (entry) => entry.status === WaypointStatus.COMPLETED && isSameWaypoint(entry.waypoint, waypoint),
  );

/** What is still to be done at a stop before it counts as done. */
export function stopRequirements({ order, proof }: DriverExecutionSnapshot, waypoint: WaypointReference) {
  const { MISSING, IN_PROGRESS } = ProofOfDeliveryCheckpointStatus;
  const checkpoint = proof.checkpoints.find(({ waypointId, waypointIndex }) =>
    waypointId && waypoint.waypointId ? waypointId === waypoint.waypointId : waypointIndex === waypoint.index,
  );
  return {
    cashRequired: isOpenCashStop(order, waypoint.index),
    podRequired: checkpoint !== undefined && [MISSING, IN_PROGRESS].includes(checkpoint.status),
  };
}
