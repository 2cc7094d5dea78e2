import { create } from "@bufbuild/protobuf";
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  DispatchExceptionKind,
  DispatchRowAction,
  DispatchSeverity,
  DriverTourState,
  type InternalOrderDispatchView,
  InternalOrderDispatchViewSchema,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import { CarrierEngagementState, type Order, OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";
import { TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { isWithPartner } from "../orders/order-access";
import { plannedTime } from "../orders/planned-time";
import { driverSnapshot } from "../orders/tracking";

const { OPEN_IN_DISPATCH, CHAT, COPY_ID, VIEW_ROUTE_HISTORY, ASSIGN, REASSIGN, UNASSIGN, EDIT_PRICE, EDIT_DETAILS } =
  DispatchRowAction;

/** Until then nobody wonders why a driver has not confirmed an order. */
const TIME_TO_ANSWER_MS = 5 * 60_000;

/** Where a fleet's own order stands for its driver. */
export function driverTourState({ status, trackingStage, assignment }: Order): DriverTourState {
  if (status === OrderStatus.CANCELLED) return DriverTourState.CANCELLED;
  if (status === OrderStatus.COMPLETED) return DriverTourState.COMPLETED;
  if (!assignment) return DriverTourState.UNASSIGNED;
  if (status === OrderStatus.IN_TRANSIT) return DriverTourState.IN_TRANSIT;
  if (trackingStage === OrderTrackingStage.AT_PICKUP) return DriverTourState.AT_PICKUP;
  if (trackingStage === OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP) return DriverTourState.EN_ROUTE_TO_PICKUP;
  return assignment.acknowledgedBy ? DriverTourState.ASSIGNED_ACKNOWLEDGED : DriverTourState.ASSIGNED_UNACKNOWLEDGED;
}

/** Whether the driver could not serve a stop, and nobody has said yet how it goes on. */
const waitsForDecision = ({ store }: Backend, { id, tourId }: Order) =>
  store.tours
    .get(tourId)
    ?.stops.some(
      ({ orderId, status, latestAttempt }) =>
        orderId === id && status === TourStopStatus.FAILED && !latestAttempt?.resolution,
    );

/** Whether the driver belongs to the fleet no longer. */
const hasLeft = ({ accounts }: Backend, { assignment }: Order) =>
  !!assignment?.driverUserId &&
  !accounts.member.some(
    (row) => row.userId === assignment.driverUserId && row.organizationId === assignment.organizationId,
  );

/** What a dispatcher has to look at first; nothing while all goes well. */
function exceptionOf(backend: Backend, order: Order, state: DriverTourState): DispatchExceptionKind {
  if (waitsForDecision(backend, order)) return DispatchExceptionKind.STOP_NOT_POSSIBLE;
  if (state === DriverTourState.IN_TRANSIT && hasLeft(backend, order)) return DispatchExceptionKind.DRIVER_UNRESPONSIVE;
  const now = backend.clock.now();
  const minutesToPickup = (Date.parse(order.scheduledTime) - now.getTime()) / 60_000;
  const isNear = minutesToPickup < 60;
  if (state === DriverTourState.UNASSIGNED && isNear) return DispatchExceptionKind.ASSIGNMENT_OVERDUE;
  const assignedAt = order.assignment?.assignedAt ? timestampMs(order.assignment.assignedAt) : 0;
  const hadTime = now.getTime() - assignedAt > TIME_TO_ANSWER_MS;
  if (state === DriverTourState.ASSIGNED_UNACKNOWLEDGED && isNear && hadTime) {
    return DispatchExceptionKind.DRIVER_UNRESPONSIVE;
  }
  if (state === DriverTourState.EN_ROUTE_TO_PICKUP && minutesToPickup < -15)
    return DispatchExceptionKind.PICKUP_ETA_RISK;
  // Until the window closes, who has not set off may still come in time.
  const { end } = plannedTime(order, { index: 0 });
  const isOver = minutesToPickup < 0 && (!end || end < now);
  if (state === DriverTourState.ASSIGNED_ACKNOWLEDGED && isOver) return DispatchExceptionKind.PICKUP_ETA_RISK;
  return DispatchExceptionKind.UNSPECIFIED;
}

/** What dispatchers can do about the driver: those of the fleet whose order it is, or of the partner who carries it out. */
function staffingOf(order: Order, state: DriverTourState, organizationId: string): DispatchRowAction[] {
  const { assignment, carrierEngagement } = order;
  const isOwn = order.organizationId === organizationId;
  if (isWithPartner(order) ? carrierEngagement?.carrierOrganizationId !== organizationId : !isOwn) return [];
  if (carrierEngagement?.state === CarrierEngagementState.OFFERED) return [];
  if (!assignment) return [ASSIGN];
  // Goods on board are only handed from one driver to another.
  return isOwn && state !== DriverTourState.IN_TRANSIT ? [REASSIGN, UNASSIGN] : [REASSIGN];
}

/** A fleet's own order as its dispatchers see it, and those of the partner who carries it out. */
export function dispatchView(backend: Backend, order: Order, organizationId: string): InternalOrderDispatchView {
  const state = driverTourState(order);
  const exception = exceptionOf(backend, order, state);
  const isOver = [DriverTourState.CANCELLED, DriverTourState.COMPLETED].includes(state);
  const vehicle = backend.store.fleetVehicles.get(order.assignment?.fleetVehicleId ?? "");
  const editing = order.organizationId === organizationId ? [EDIT_PRICE, EDIT_DETAILS] : [];
  return create(InternalOrderDispatchViewSchema, {
    orderId: order.id,
    state,
    exception,
    exceptionSeverity: exception ? DispatchSeverity.WARNING : DispatchSeverity.UNSPECIFIED,
    allowedActions: [
      ...[OPEN_IN_DISPATCH, CHAT, COPY_ID, VIEW_ROUTE_HISTORY],
      ...(isOver ? [] : [...staffingOf(order, state, organizationId), ...editing]),
    ],
    accessorials: order.extras.map(({ extraId, name, totalPriceCents }) => ({
      code: extraId,
      label: name,
      amount: { amountCents: totalPriceCents, currency: order.fareTotal?.currency || "EUR" },
    })),
    assignedDriver: driverSnapshot(backend, order),
    assignedVehicle: vehicle && {
      id: vehicle.id,
      label: vehicle.licensePlate,
      secondaryLabel: `${vehicle.brandName} ${vehicle.modelName}`,
      organizationId: vehicle.organizationId,
    },
    reassignmentCount: order.reassignmentCount,
  });
}
