import { timestampMs } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { orderTransport } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { OrderDraft } from "../rules/order-draft";

const orders = createClient(OrderService, orderTransport);

/** As far as the platform's clock may be from what is known of it here. */
const CLOCK_TOLERANCE_MS = 5_000;

const routeOf = (places: readonly ({ address: string } | undefined)[]) =>
  places.map((place) => place?.address.trim()).join("\n");

/** The order that a partner fleet has got from this form, though nobody here has heard of it. */
export async function findPartnerBooking({
  createIntentId,
  partnerAttempt,
  stops,
}: Pick<OrderDraft, "createIntentId" | "partnerAttempt" | "stops">): Promise<Order | undefined> {
  if (partnerAttempt?.createIntentId !== createIntentId) return undefined;
  const since = partnerAttempt.sentAtMs - CLOCK_TOLERANCE_MS;
  const found = await orders.listOrders({ from: new Date(since).toISOString().slice(0, 10), limit: 100 });
  return found.orders.find(
    ({ bookingChannel, status, createdAt, pickup, stops: others, dropoff }) =>
      bookingChannel === "directed" &&
      status !== OrderStatus.CANCELLED &&
      createdAt !== undefined &&
      timestampMs(createdAt) >= since &&
      routeOf([pickup, ...others, dropoff]) === routeOf(stops),
  );
}
