import { orderTourPosition, useListedTour } from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { OrderTourPosition } from "../drawer/order-tour-position";

/** At which stops of its tour an order is served. */
export function OrderTourCell({ order, organizationId }: { order: Order; organizationId: string }) {
  const tour = useListedTour(order, organizationId);
  const positions = tour && orderTourPosition(tour, order.id);
  return positions ? <OrderTourPosition positions={positions} /> : "—";
}
