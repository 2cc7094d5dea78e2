import type { Backend } from "../backend";

/** Whom to call at a stop of an order; empty when nobody has left a number. */
export function phoneAt({ store }: Backend, orderId: string, waypointId: string): string {
  const order = store.orders.get(orderId);
  const details = order?.waypointDetails.find((stop) => stop.waypointId === waypointId);
  return details?.contact?.phone || order?.contact?.phone || "";
}
