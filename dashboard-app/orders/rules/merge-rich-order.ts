import type { Order, RichOrder } from "#sdk/gen/orders/v1/order_pb";

/** An order with what the dispatch knows better: its driver, its carrier and the people around it. */
export function mergeRichOrder(order: Order, rich: RichOrder | undefined, organizationId: string): Order {
  const seen = rich?.order;
  if (seen?.id !== order.id) return order;
  // Another company's driver is that company's business.
  const isOwnDriver = seen.assignment?.organizationId === organizationId;
  return {
    ...order,
    assignment: (isOwnDriver && seen.assignment) || order.assignment,
    carrierEngagement: seen.carrierEngagement ?? order.carrierEngagement,
    marketplaceClaim: seen.marketplaceClaim ?? order.marketplaceClaim,
    customerParty: seen.customerParty ?? order.customerParty,
    parties: seen.parties.length > 0 ? seen.parties : order.parties,
  };
}
