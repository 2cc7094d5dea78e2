/*
 * Shows a decision card for each stop of one order that waits for a decision on a tour. The tour
 * response brings the tour and its orders, from which the stop names are made, and decisions about
 * other orders are filtered out. The caller wraps each card through renderRow, and a change to the
 * tour loads the response again.
 */
import { Fragment, type ReactNode } from "react";
import {
  decisionNeededStops,
  ordersById,
  StopAttemptDecisionCard,
  tourStopName,
  useTourResponse,
} from "#app/dispatch/tours";

import { formatZonedTime } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { TourStop } from "#sdk/gen/orders/v1/tour_pb";

type OrderTourStopDecisionsProps = {
  order: Order;
  tourId: string;
  driverName: string;
  vehiclePlate: string | undefined;
  renderRow: (card: ReactNode) => ReactNode;
  onCancelOrder: (orderId: string) => void;
};

/** The stops of an order that were not possible and wait for a dispatcher. */
export function OrderTourStopDecisions({
  order,
  tourId,
  driverName,
  vehiclePlate,
  renderRow,
  onCancelOrder,
}: OrderTourStopDecisionsProps) {
  const { data, refetch } = useTourResponse(tourId);
  const tour = data?.tour;
  // Nothing is drawn while the tour loads or when the response has none.
  if (!tour) return null;
  const orders = ordersById(data.orders);
  const nameOf = (stop: TourStop) => tourStopName(stop, orders.get(stop.orderId));
  // Covers the whole tour, including stops of other orders, though the cards below are for this
  // order alone.
  const stopNames = new Map(tour.stops.map((stop) => [stop.stopId, nameOf(stop)]));
  // One order can have several open decisions, so the attempt's id serves as the key.
  return decisionNeededStops(tour)
    .filter(({ stop }) => stop.orderId === order.id)
    .map((decision) => (
      <Fragment key={decision.attempt.id}>
        {renderRow(
          <StopAttemptDecisionCard
            tour={tour}
            order={order}
            decision={decision}
            stopName={nameOf(decision.stop)}
            driverName={driverName}
            vehiclePlate={vehiclePlate}
            formatTime={(date) => formatZonedTime(date, tour.timeZone)}
            stopNames={stopNames}
            onTourChange={() => refetch()}
            onCancelOrder={onCancelOrder}
          />,
        )}
      </Fragment>
    ));
}
