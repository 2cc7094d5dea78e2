import { orderTourPosition, useTour } from "#app/tours";
import { OrderTourPosition } from "../drawer/order-tour-position";

/** At which stops of its tour an order is served. */
export function OrderTourCell({ orderId, tourId }: { orderId: string; tourId: string }) {
  const { data: tour } = useTour(tourId);
  const positions = tour && orderTourPosition(tour, orderId);
  return positions ? <OrderTourPosition positions={positions} /> : "—";
}
