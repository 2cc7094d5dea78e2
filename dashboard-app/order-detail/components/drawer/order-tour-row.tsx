/*
 * Shows an order's place on a tour in the drawer. One part is a row with the tour's name, its
 * status and the order's stops on it; the other turns the tour's open decisions about this order
 * into cards. Both load the tour by its id and have to cope with its absence: the row falls back
 * to a formatted reference, while the decisions render nothing. The cards carry no layout of their
 * own, since the caller's renderRow wraps each one.
 */
import type { ReactNode } from "react";
import { formatTourReference } from "#app/orders";
import { dateFormats } from "#app/runtime";
import { orderTourPosition, TourColorDot, TourStatusChip, tourColor, useTour, useTourWithOrders } from "#app/tours";
import { StopAttemptDecisionCard } from "#app/tours/decisions";
import { useOpenTourSheet } from "#app/tours/opener";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { OrderSheetRow } from "./order-sheet-parts";
import { OrderTourPosition } from "./order-tour-position";

type OrderTourRowProps = { orderId: string; tourId: string; openButton?: boolean };

/** The tour that takes an order along, and where on it the order is served. */
export function OrderTourRow({ orderId, tourId, openButton = true }: OrderTourRowProps) {
  const t = useTranslations("tourExecution.orderSection");
  const openTour = useOpenTourSheet();
  const { data: tour } = useTour(tourId);
  // Undefined until the tour has loaded, which leaves out the position. The dot and the button
  // need only the tour's id, so they are there from the start.
  const positions = tour && orderTourPosition(tour, orderId);
  return (
    <OrderSheetRow label={t("title")}>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <TourColorDot color={tourColor(tourId)} />
        <span className="font-medium">{tour?.label.trim() || formatTourReference(tourId)}</span>
        {tour && <TourStatusChip tour={tour} />}
        {positions && (
          <span className="text-trovela-grey">
            <OrderTourPosition positions={positions} />
          </span>
        )}
        {openButton && (
          <Button variant="outline" size="chat" className="ms-auto border" onClick={() => openTour(tourId)}>
            {t("open")}
          </Button>
        )}
      </div>
    </OrderSheetRow>
  );
}

type OrderTourStopDecisionsProps = {
  order: Order;
  tourId: string;
  driverName: string;
  vehiclePlate?: string | undefined;
  /** Puts each card into the rows of the host. */
  renderRow: (card: ReactNode, key: string) => ReactNode;
  onCancelOrder: (orderId: string) => void;
};

/** Stops of this order that were not possible and wait for a dispatcher. */
export function OrderTourStopDecisions({
  order,
  tourId,
  driverName,
  vehiclePlate,
  renderRow,
  onCancelOrder,
}: OrderTourStopDecisionsProps) {
  const locale = useLocale();
  const { tour, decisions, stopName, timeZone, refetch } = useTourWithOrders(tourId);
  // Has to stay below the hooks, which must run in the same order on each render.
  if (!tour) return null;
  const time = dateFormats(locale, timeZone).clock;
  // Holds the names of all the tour's stops, not just this order's, keyed by stop id.
  const stopNames = new Map(tour.stops.map((stop) => [stop.stopId, stopName(stop)]));
  // The decisions are those of the whole tour, so other orders' stops are dropped first: of three
  // decisions with two on this order's stops, two cards remain. The attempt's id goes to renderRow
  // as a separate argument because React needs the key on the outermost element, which the caller
  // creates.
  return decisions
    .filter(({ stop }) => stop.orderId === order.id)
    .map((decision) =>
      renderRow(
        <StopAttemptDecisionCard
          tour={tour}
          order={order}
          decision={decision}
          stopName={stopName(decision.stop)}
          driverName={driverName}
          vehiclePlate={vehiclePlate}
          formatTime={time}
          stopNames={stopNames}
          onTourChange={() => refetch()}
          onCancelOrder={onCancelOrder}
        />,
        decision.attempt.id,
      ),
    );
}
