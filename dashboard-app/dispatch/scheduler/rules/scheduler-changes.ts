import { assignmentBefore } from "#app/dispatch/assignment";
import { AssignmentKind, type Order, type OrderAssignment } from "#sdk/gen/orders/v1/order_pb";
import { USUAL_DURATION_MINUTES } from "./scheduler-time";

type Driver = { id: string; memberId: string; userId: string; name: string };

/** What a move says about the driver. Vehicle and place in the sequence belong to him and stay only with him. */
export function buildSchedulerAssignment(
  { organizationId, assignment }: Pick<Order, "organizationId" | "assignment">,
  driver: Driver,
  workspaceId: string,
) {
  const current = assignment?.memberId;
  const isSame = Boolean(current) && [driver.memberId, driver.id, driver.userId].includes(current ?? "");
  return {
    kind: AssignmentKind.FLEET_MEMBER,
    organizationId: organizationId || workspaceId,
    memberId: driver.memberId || driver.id,
    driverUserId: driver.userId,
    snapshotName: driver.name,
    snapshotProfilePhotoUrl: "",
    fleetVehicleId: (isSame && assignment?.fleetVehicleId) || "",
    routeSequence: (isSame && assignment?.routeSequence) || 0,
  };
}

/** An order as it was before a change. */
export type OrderSnapshot = Pick<Order, "id" | "scheduledTime" | "estimatedDurationMin" | "organizationId"> & {
  assignment: ReturnType<typeof snapshotAssignment> | undefined;
};

const snapshotAssignment = (assignment: OrderAssignment) => ({
  kind: assignment.kind,
  organizationId: assignment.organizationId,
  memberId: assignment.memberId,
  driverUserId: assignment.driverUserId,
  snapshotName: assignment.snapshotName,
  snapshotProfilePhotoUrl: assignment.snapshotProfilePhotoUrl,
  fleetVehicleId: assignment.fleetVehicleId,
  routeSequence: assignment.routeSequence,
  agreedPrice: assignment.agreedPrice,
});

export function snapshotOrder(order: Order): OrderSnapshot {
  const { id, scheduledTime, estimatedDurationMin, organizationId } = order;
  const assignment = assignmentBefore(order);
  return {
    id,
    scheduledTime,
    estimatedDurationMin,
    organizationId,
    assignment: assignment && snapshotAssignment(assignment),
  };
}

/** Only what a move can say can be put back by one. */
export const canUndoChange = ({ assignment }: OrderSnapshot, changed: Order | undefined): changed is Order =>
  changed !== undefined && (!assignment || assignment.kind === AssignmentKind.FLEET_MEMBER);

/** The platform keeps a duration when it is sent none: an order that had none goes back to the length it was drawn with. */
export const restoredDuration = (before: OrderSnapshot, current: Pick<Order, "estimatedDurationMin">): number =>
  before.estimatedDurationMin || (current.estimatedDurationMin && USUAL_DURATION_MINUTES);
