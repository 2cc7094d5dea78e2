import { timestampMs } from "@bufbuild/protobuf/wkt";
import { type CallOptions, createClient } from "@connectrpc/connect";
import { orderTransport } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type CreateInternalOrderRequest, type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

const orders = createClient(OrderService, orderTransport);

/** As far as the platform's clock may be from what is known of it here. */
const CLOCK_TOLERANCE_MS = 5_000;

const routeOf = (places: readonly ({ address: string } | undefined)[]) =>
  places.map((place) => place?.address.trim()).join("\n");

/** Whether an order goes along these places. */
export const hasRoute = ({ pickup, stops, dropoff }: Order, places: Parameters<typeof routeOf>[0]): boolean =>
  routeOf([pickup, ...stops, dropoff]) === routeOf(places);

/** An order that has arrived since it was sent, though its answer was lost. */
export async function findNewOrder(
  sentAtMs: number,
  isIt: (order: Order) => boolean,
  call: CallOptions = {},
): Promise<Order | undefined> {
  const since = sentAtMs - CLOCK_TOLERANCE_MS;
  const found = await orders.listOrders({ from: new Date(since).toISOString().slice(0, 10), limit: 100 }, call);
  return found.orders.find(
    (order) =>
      order.status !== OrderStatus.CANCELLED &&
      order.createdAt !== undefined &&
      timestampMs(order.createdAt) >= since &&
      isIt(order),
  );
}

/** Whether a new order is the one that was sent. Without a tariff price, what was entered has to tell. */
export function isInternalOrder(order: Order, { pricing, ...request }: CreateInternalOrderRequest): boolean {
  if (pricing.case === "fleetQuoteId") return order.pricingSnapshot?.quoteId === pricing.value;
  return (
    order.vehicleTypeId === request.vehicleTypeId &&
    order.internalReference === request.internalReference &&
    order.notes === request.notes &&
    (order.crmContext?.crmAccountId ?? "") === (request.crmContext?.crmAccountId ?? "") &&
    // Without a time, the platform sets one.
    (!request.scheduledTime || Date.parse(order.scheduledTime) === Date.parse(request.scheduledTime)) &&
    hasRoute(order, [request.pickup, ...request.stops, request.dropoff])
  );
}
