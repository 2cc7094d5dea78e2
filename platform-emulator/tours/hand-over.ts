import { clone } from "@bufbuild/protobuf";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, type OrderAssignment, OrderRouteProgressSchema } from "#sdk/gen/orders/v1/order_pb";
import { TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { assignTo } from "../orders/assignment";
import { changeOrder } from "../orders/order-changes";
import { changeTour } from "./tour-changes";
import { withProgress } from "./tour-progress";
import { arrangeStops } from "./tour-stops";

/** Gives an order to a driver. With its goods on board, he takes them over on the road, and the order leaves its tour. */
export function giveToDriver(
  backend: Backend,
  caller: Caller,
  order: Order,
  etag: string,
  wanted: OrderAssignment,
): Order {
  const { store } = backend;
  const changed = changeOrder(backend, order, etag, (draft) => assignTo(backend, caller, draft, wanted));
  const isSameDriver = changed.assignment?.driverUserId === order.assignment?.driverUserId;
  if (order.status !== OrderStatus.IN_TRANSIT || isSameDriver) return changed;
  const progress = store.routeProgress.get(order.id);
  if (progress) {
    // He still has to come to the stop at which the other one may have stood.
    const anew = clone(OrderRouteProgressSchema, progress);
    anew.lastArrivedWaypoint = anew.lastCompletedWaypoint;
    anew.currentWaitingWindow = undefined;
    store.routeProgress.put(order.id, anew, order.id);
  }
  if (!store.tours.get(order.tourId)) return changed;
  changeTour(backend, caller, { id: order.tourId, etag: "" }, (draft) => {
    draft.stopDependencies = draft.stopDependencies.filter(({ orderId }) => orderId !== order.id);
    const others = draft.stops.filter(({ orderId }) => orderId !== order.id);
    arrangeStops(draft, others);
    if (!withProgress(draft).nextStopId) draft.status = TourStatus.COMPLETED;
  });
  return store.orders.get(order.id) ?? changed;
}
