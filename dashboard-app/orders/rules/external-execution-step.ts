/*
 * Derives an external driver's next report from the execution's state alone: first the
 * acknowledgement, then arrival and completion for each next waypoint. Undefined means that there
 * is nothing to report.
 */
import { type OrderExecution, OrderExecutionAction, type OrderWaypoint } from "#sdk/gen/orders/v1/order_pb";

/** What an external driver reports next; `label` names the button. */
export type ExternalExecutionStep =
  | { action: OrderExecutionAction.ACKNOWLEDGE; label: "acknowledge" }
  | { action: OrderExecutionAction.ARRIVED; label: "arrived"; waypoint: OrderWaypoint }
  | { action: OrderExecutionAction.COMPLETED; label: "complete"; waypoint: OrderWaypoint };

export function nextExternalExecutionStep(execution: OrderExecution | undefined): ExternalExecutionStep | undefined {
  if (!execution) return undefined;
  // Comes before the route, so an unacknowledged job asks for this even when a waypoint is already
  // next.
  if (!execution.assignmentAcknowledged) return { action: OrderExecutionAction.ACKNOWLEDGE, label: "acknowledge" };
  const { nextWaypoint: waypoint, lastArrivedWaypoint: arrived } = execution.routeProgress ?? {};
  if (!waypoint) return undefined;
  // All three fields must match. An arrival at the pickup does not count for the dropoff, and
  // without an arrival the first comparison already fails.
  const isThere =
    arrived?.kind === waypoint.kind && arrived.index === waypoint.index && arrived.waypointId === waypoint.waypointId;
  return isThere
    ? { action: OrderExecutionAction.COMPLETED, label: "complete", waypoint }
    : { action: OrderExecutionAction.ARRIVED, label: "arrived", waypoint };
}
