import { isFixedEurPrice, isMarketplaceSpecialTransport } from "#app/orders";
import type { Money } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

const hasFixedPay = (order: Order) => isMarketplaceSpecialTransport(order) || order.offeredCarrierPrice !== undefined;
const isTaken = (order: Order) => order.assignment !== undefined || order.marketplaceClaim !== undefined;

/** Whether a carrier can take the order at the pay that he saw. */
export function isCarrierOfferAvailable(order: Order): boolean {
  if (!hasFixedPay(order) || isTaken(order)) return true;
  return order.etag.trim() !== "" && isFixedEurPrice(order.offeredCarrierPrice);
}

/** What a request to take or assign an order says about its pay, so that nobody drives for less than he saw. */
export function buildCarrierOfferPayload(order: Order): { etag: string; offeredCarrierPrice?: Money } {
  if (!isCarrierOfferAvailable(order)) throw new Error("The carrier offer is unavailable. Refresh the order.");
  const { etag, offeredCarrierPrice } = order;
  return hasFixedPay(order) && !isTaken(order) ? { etag, offeredCarrierPrice } : { etag };
}
