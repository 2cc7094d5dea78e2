import { clone, create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderAssignmentSchema } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourSchema, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { assignTo, unassign } from "../orders/assignment";
import { changeOrder } from "../orders/order-changes";
import { hasPermission } from "../rpc/caller-context";
import { assertCurrent, notFound } from "../rpc/refusal";
import { saveTour } from "./tour-progress";

export const canSeeTour = (tour: Tour, caller: Caller): boolean =>
  tour.organizationId === caller.organizationId &&
  (hasPermission(caller, "fleetControl") || tour.assignedDriverUserId === caller.userId);

export function findTour({ store }: Backend, caller: Caller, id: string): Tour {
  const tour = store.tours.get(id);
  if (!tour || !canSeeTour(tour, caller)) throw notFound("tour");
  return tour;
}

export const isReleased = ({ status }: Tour): boolean =>
  status === TourStatus.DISPATCHED || status === TourStatus.IN_PROGRESS;

/**
 * The one way in which dispatchers change a tour: for the state that they know, on a copy, and with its orders. What a driver
 * already has is sent to him again.
 */
export function changeTour(
  backend: Backend,
  caller: Caller,
  { id, etag }: { id: string; etag: string },
  change: (draft: Tour) => void,
): Tour {
  const held = findTour(backend, caller, id);
  assertCurrent(etag, held.etag, "the tour");
  if (held.status === TourStatus.COMPLETED || held.status === TourStatus.CANCELLED) {
    throw new ConnectError("the tour is over", Code.FailedPrecondition);
  }
  const draft = clone(TourSchema, held);
  change(draft);
  draft.revision += 1n;
  if (isReleased(draft)) draft.releasedRevision = draft.revision;
  keepOrdersWith(backend, caller, held, draft);
  return saveTour(backend, draft);
}

/** Orders know their tour, and those of a released tour have its driver and vehicle. */
function keepOrdersWith(backend: Backend, caller: Caller, before: Tour, after: Tour): void {
  const idsOf = (tour: Tour) => (tour.status === TourStatus.CANCELLED ? [] : tour.stops.map(({ orderId }) => orderId));
  const staying = [...new Set(idsOf(after))];
  for (const id of new Set(idsOf(before))) {
    const order = backend.store.orders.get(id);
    if (!order || staying.includes(id)) continue;
    changeOrder(backend, order, "", (draft) => {
      draft.tourId = "";
      const isWaiting = draft.status === OrderStatus.ACCEPTED && isReleased(before);
      return isWaiting ? unassign(caller, draft) : undefined;
    });
  }
  for (const [place, id] of staying.entries()) {
    const order = backend.store.orders.get(id);
    if (!order) continue;
    const { assignment } = order;
    const isOpen = order.status === OrderStatus.PENDING || order.status === OrderStatus.ACCEPTED;
    const isAssigned =
      assignment?.driverUserId === after.assignedDriverUserId &&
      assignment.fleetVehicleId === after.assignedFleetVehicleId;
    const getsDriver = isReleased(after) && isOpen && !isAssigned;
    if (order.tourId === after.id && !getsDriver) continue;
    changeOrder(backend, order, "", (draft) => {
      draft.tourId = after.id;
      if (!getsDriver) return undefined;
      const { assignedMemberId: memberId, assignedFleetVehicleId: fleetVehicleId } = after;
      const happenings = assignTo(backend, caller, draft, create(OrderAssignmentSchema, { memberId, fleetVehicleId }));
      if (draft.assignment) draft.assignment.routeSequence = place + 1;
      return happenings;
    });
  }
}
