import { timestampMs } from "@bufbuild/protobuf/wkt";
import { type CallOptions, createClient } from "@connectrpc/connect";
import { findListed, orderTransport, pagesByOffset } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type CreateInternalOrderRequest, type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

const orders = createClient(OrderService, orderTransport);

/** As far as the platform's clock may be from what is known of it here. */
const CLOCK_TOLERANCE_MS = 5_000;

/** Whether a record may be the one that was sent at that moment. */
export const isCreatedSince = ({ createdAt }: Pick<Order, "createdAt">, sentAtMs: number): boolean =>
  createdAt !== undefined && timestampMs(createdAt) >= sentAtMs - CLOCK_TOLERANCE_MS;

const routeOf = (places: readonly ({ address: string } | undefined)[]) =>
  places.map((place) => place?.address.trim()).join("\n");

/** Whether an order goes along these places. */
export const hasRoute = (
  { pickup, stops, dropoff }: Pick<Order, "stops"> & Partial<Pick<Order, "pickup" | "dropoff">>,
  places: Parameters<typeof routeOf>[0],
): boolean => routeOf([pickup, ...stops, dropoff]) === routeOf(places);

/** The first order since that moment's day that fits. There may be many: they are listed by pickup. */
export const findOrderSince = (sinceMs: number, isIt: (order: Order) => boolean, call: CallOptions = {}) => {
  const from = new Date(sinceMs).toISOString().slice(0, 10);
  return findListed(
    "orders",
    pagesByOffset((page) => orders.listOrders({ from, ...page }, call)),
    isIt,
  );
};

/** An order that has arrived since it was sent, though its answer was lost. */
export function findNewOrder(
  sentAtMs: number,
  isIt: (order: Order) => boolean,
  call?: CallOptions,
): Promise<Order | undefined> {
  const isNew = (order: Order) =>
    order.status !== OrderStatus.CANCELLED && isCreatedSince(order, sentAtMs) && isIt(order);
  return findOrderSince(sentAtMs - CLOCK_TOLERANCE_MS, isNew, call);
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
