/*
 * Draws the order sheet's row for a tour: colour dot, name, status chip, the order's position and,
 * unless switched off, a button that opens the tour. Colour and button need just the id, so they
 * are there before the tour has loaded. Chip and position wait for the data.
 */
import { orderTourPosition, TourColorDot, TourStatusChip, tourColor, useTour } from "#app/dispatch/tours";
import { useOpenTourSheet } from "#app/dispatch/tours/opener";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { OrderSheetRow, OrderTourPosition } from "../drawer-parts";

type OrderTourRowProps = { orderId: string; tourId: string; openButton?: boolean };

/** The tour on which an order is driven, and where it comes there. */
export function OrderTourRow({ orderId, tourId, openButton = true }: OrderTourRowProps) {
  const t = useTranslations("tourExecution.orderSection");
  // Until this answers, or when the label is blank, the name shown is the first eight characters
  // of the tour id.
  const { data: tour } = useTour(tourId);
  const openTour = useOpenTourSheet();
  // Undefined while the tour loads; the span around it is drawn anyway and keeps the button in its
  // place.
  const positions = tour && orderTourPosition(tour, orderId);
  return (
    <OrderSheetRow label={t("title")}>
      <div className="flex flex-wrap items-center gap-2">
        <TourColorDot color={tourColor(tourId)} />
        <span className="font-medium">{tour?.label.trim() || tourId.slice(0, 8)}</span>
        {tour && <TourStatusChip tour={tour} />}
        <span className="min-w-24 flex-1 text-trovela-grey">
          {positions && <OrderTourPosition positions={positions} />}
        </span>
        {openButton && (
          <Button variant="outline" size="chat" onClick={() => openTour(tourId)}>
            {t("open")}
          </Button>
        )}
      </div>
    </OrderSheetRow>
  );
}
