import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { findNewOrder, hasRoute } from "../data/find-new-order";
import type { OrderDraft } from "../rules/order-draft";

/** The order that a partner fleet has got from this form, though nobody here has heard of it. */
export async function findPartnerBooking({
  createIntentId,
  partnerAttempt,
  stops,
}: Pick<OrderDraft, "createIntentId" | "partnerAttempt" | "stops">): Promise<Order | undefined> {
  if (partnerAttempt?.createIntentId !== createIntentId) return undefined;
  return findNewOrder(
    partnerAttempt.sentAtMs,
    (order) => order.bookingChannel === "directed" && hasRoute(order, stops),
  );
}
