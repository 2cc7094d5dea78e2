import { carrierEngagementActions } from "#app/orders/carriers";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** The partners' orders that wait for this company's answer. */
export const selectAnswerableOffers = (orders: readonly Order[], organizationId: string): Order[] =>
  orders.filter((order) => carrierEngagementActions(order, organizationId).answer);
