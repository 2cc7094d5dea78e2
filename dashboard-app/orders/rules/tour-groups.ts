import { timestampMs } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

const timeOf = ({ scheduledTime, createdAt }: Order) =>
  Date.parse(scheduledTime) || (createdAt ? timestampMs(createdAt) : 0);

/** Orders of one tour as its driver comes to them: what is under way first. */
export function compareTourGroupOrders(a: Order, b: Order): number {
  const isMoving = ({ status }: Order) => Number(status === OrderStatus.IN_TRANSIT);
  // Orders without a place on the route come last.
  const placeOf = ({ assignment }: Order) => assignment?.routeSequence || Number.POSITIVE_INFINITY;
  const [placeA, placeB] = [placeOf(a), placeOf(b)];
  return (
    isMoving(b) - isMoving(a) ||
    (placeA === placeB ? 0 : placeA - placeB) ||
    timeOf(a) - timeOf(b) ||
    (a.id < b.id ? -1 : 1)
  );
}

/** Puts the orders of each tour together, where the first of them stands. */
export function groupOrdersByTour(orders: readonly Order[]): Order[] {
  const groups = new Map<string, Order[]>();
  for (const order of orders) {
    const key = order.tourId ? `tour ${order.tourId}` : order.id;
    const group = groups.get(key);
    if (group) group.push(order);
    else groups.set(key, [order]);
  }
  return [...groups.values()].flatMap((group) => group.sort(compareTourGroupOrders));
}

/** Whether a tour begins with this order of a grouped list. */
export const isFirstOfTour = (orders: readonly Order[], index: number): boolean =>
  Boolean(orders[index]?.tourId) && orders[index - 1]?.tourId !== orders[index]?.tourId;
