/*
 * Looks up tours for a caller and carries dispatcher changes through from check to notice.
 * changeTour hands a copy of the tour to a callback, so its callers supply just the edit and may
 * refuse by throwing. After the edit come the new revision, a check of driver and vehicle, the
 * update of the orders, the save and the message to the driver. That order matters, because orders
 * are written one by one and the check has to come before the first of them.
 */
import { clone, create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, OrderAssignmentSchema } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourSchema, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { notifyTourDriver } from "../notifications/tour-notices";
import { assignTo, findDriver, unassign } from "../orders/assignment";
import { changeOrder } from "../orders/order-changes";
import { hasPermission } from "../rpc/caller-context";
import { assertCurrent, notFound, refusal } from "../rpc/refusal";
import { isVehicleReady } from "../vehicles/vehicle-readiness";
import { isReleased, isWithDriver, saveTour } from "./tour-progress";

/** Whether the caller drives the tour, and knows of it. */
export const isOwnTour = (tour: Tour, caller: Caller): boolean =>
  tour.assignedDriverUserId === caller.userId && isWithDriver(tour);

/**
 * The organization has to match in both cases. Without the fleetControl permission only the
 * driver's own tour remains, and only once it is with him.
 */
export const canSeeTour = (tour: Tour, caller: Caller): boolean =>
  tour.organizationId === caller.organizationId && (hasPermission(caller, "fleetControl") || isOwnTour(tour, caller));

export function findTour({ store }: Backend, caller: Caller, id: string): Tour {
  const tour = store.tours.get(id);
  // A tour that is hidden from the caller gives the same answer as one that does not exist.
  if (!tour || !canSeeTour(tour, caller)) throw notFound("tour");
  return tour;
}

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
  // Every change counts up, even one that altered nothing. A released tour at revision 4 goes to 5
  // with releasedRevision 5, while on a tour not yet released that second number stays behind.
  draft.revision += 1n;
  if (isReleased(draft)) draft.releasedRevision = draft.revision;
  assertReady(backend, caller, draft);
  keepOrdersWith(backend, caller, held, draft);
  const saved = saveTour(backend, draft);
  if (isReleased(saved)) {
    // Compares the tour before and after: the same driver who already had it hears of a revision,
    // a new driver or a first release counts as released.
    const isKnown = isReleased(held) && held.assignedDriverUserId === saved.assignedDriverUserId;
    notifyTourDriver(backend, saved, isKnown ? "tour.revised" : "tour.released", caller.userId);
  }
  return saved;
}

const assignmentOf = ({ assignedMemberId: memberId, assignedFleetVehicleId: fleetVehicleId }: Tour) =>
  create(OrderAssignmentSchema, { memberId, fleetVehicleId });

/** Whether an order still has to get the driver and the vehicle of its tour, which is sent. */
function needsDriver({ status, assignment }: Order, tour: Tour): boolean {
  // Orders further along than accepted keep the driver and vehicle they have.
  const isOpen = status === OrderStatus.PENDING || status === OrderStatus.ACCEPTED;
  const isAssigned =
    assignment?.driverUserId === tour.assignedDriverUserId && assignment.fleetVehicleId === tour.assignedFleetVehicleId;
  return isReleased(tour) && isOpen && !isAssigned;
}

/** Asked for all orders at once: a refusal in between would leave some of them changed. */
function assertReady(backend: Backend, caller: Caller, tour: Tour): void {
  const { store } = backend;
  const orders = tour.stops.flatMap(({ orderId }) => store.orders.get(orderId) ?? []);
  if (!orders.some((order) => needsDriver(order, tour))) return;
  const vehicle = store.fleetVehicles.get(tour.assignedFleetVehicleId);
  if (tour.assignedFleetVehicleId && !isVehicleReady(backend, vehicle, caller.organizationId)) {
    throw refusal(Code.FailedPrecondition, "TOUR_VEHICLE_UNAVAILABLE", "the vehicle cannot be used");
  }
  // The result is not used; the call is there to refuse a driver who cannot take the tour.
  findDriver(backend, caller, assignmentOf(tour));
}

/** Orders know their tour, and those of a released tour have its driver and vehicle. */
function keepOrdersWith(backend: Backend, caller: Caller, before: Tour, after: Tour): void {
  // A cancelled tour counts as one without orders, so all of them leave it.
  const idsOf = (tour: Tour) => (tour.status === TourStatus.CANCELLED ? [] : tour.stops.map(({ orderId }) => orderId));
  // An order with a loading and an unloading stop appears twice among the stops, but is handled
  // once, at the place of its first stop.
  const staying = [...new Set(idsOf(after))];
  for (const id of new Set(idsOf(before))) {
    const order = backend.store.orders.get(id);
    if (!order || staying.includes(id)) continue;
    const leaveTour = (draft: Order) => {
      draft.tourId = "";
      // Only an accepted order got its driver through the released tour, so only there is he taken
      // off again.
      const isWaiting = draft.status === OrderStatus.ACCEPTED && isReleased(before);
      return isWaiting ? unassign(caller, draft) : undefined;
    };
    changeOrder(backend, order, "", leaveTour, after);
  }
  for (const [place, id] of staying.entries()) {
    const order = backend.store.orders.get(id);
    if (!order) continue;
    const getsDriver = needsDriver(order, after);
    // Nothing to write for an order that already knows this tour and needs no driver.
    if (order.tourId === after.id && !getsDriver) continue;
    const joinTour = (draft: Order) => {
      draft.tourId = after.id;
      if (!getsDriver) return undefined;
      const happenings = assignTo(backend, caller, draft, assignmentOf(after), true);
      // The place counts orders, not stops: with stops A, B, A, B the order B gets 2.
      if (draft.assignment) draft.assignment.routeSequence = place + 1;
      return happenings;
    };
    changeOrder(backend, order, "", joinTour, after);
  }
}
