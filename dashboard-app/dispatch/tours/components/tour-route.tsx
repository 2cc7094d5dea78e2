/*
 * Draws a tour's stops as a route and opens the details of the one that is chosen. The rows are
 * worked out anew on each render from the tour, the stop views and two flags for finished and
 * later stops. Choosing a row either sets the selected stop, which opens the drawer if that stop
 * has details, or unfolds the finished ones.
 */
import { useState } from "react";
import { RouteVisualization } from "#app/orders/route";
import type { OrdersById, TourStopTimes, TourStopView } from "#app/tours";
import { completedStopCount, type TourRouteRow, tourRouteRows } from "#app/tours";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { TourStopDetailsDrawer } from "./tour-stop-details-drawer";

export type TourRouteProps = {
  tour: Tour;
  views: readonly TourStopView[];
  ordersById: OrdersById;
  formatTime: (date: Date) => string;
  /** How many stops after the next one are shown at first. */
  ahead?: number;
  /** Marks the first open stop, such as "Now". */
  currentLabel?: string;
  times?: TourStopTimes;
  onOpenOrder?: ((orderId: string) => void) | undefined;
};

/** A tour's stops from top to bottom. What is done takes one line; what comes much later waits behind a button. */
export function TourRoute({ tour, views, ordersById, ahead = 1, onOpenOrder, ...props }: TourRouteProps) {
  const t = useTranslations("tourSheet.route");
  const tStop = useTranslations("orderSheet.stopDetails");
  // This flag and the next are only ever switched on here, so what has been unfolded stays so for
  // as long as the component is mounted.
  const [showFinished, setShowFinished] = useState(false);
  const [showLater, setShowLater] = useState(false);
  const [selected, setSelected] = useState<TourStopView>();
  // The remaining props, such as the time formatter and the label of the current stop, pass
  // through unchanged. The count of hidden stops decides whether the button for later ones
  // appears.
  const { rows, hiddenCount } = tourRouteRows({
    ...props,
    ...{ tour, views, ahead, t, showFinished, showLater },
    orders: ordersById,
  });

  function nameOf({ view, name, address, externalShipments: shipments }: TourRouteRow): string {
    // A row without a view isn't a single stop but stands for the finished ones. It is named by
    // their count, and choosing it unfolds them.
    if (!view) return t("showFinished", { count: completedStopCount(tour) });
    // Stays undefined without shipments and is then filtered out below. Name "Depot" and address
    // "Main Street 1" alone give "Depot, Main Street 1".
    const numbers = shipments && `${shipments.title} ${shipments.numbers}`;
    return tStop("openStop", {
      address: [name, address, numbers].filter(Boolean).join(", "),
      number: view.number ?? "–",
    });
  }

  return (
    <div className="flex min-w-0 flex-col">
      <RouteVisualization
        stops={rows}
        completedLabel={t("done")}
        skippedLabel={tStop("skipped")}
        getStopAccessibilityLabel={nameOf}
        onStopSelect={({ view }) => (view ? setSelected(view) : setShowFinished(true))}
      />
      {hiddenCount > 0 && (
        <Button
          variant="outline"
          size="chat"
          className="ms-7 mt-2 self-start rounded-full border"
          onClick={() => setShowLater(true)}
        >
          {t("more", { count: hiddenCount })}
        </Button>
      )}
      <TourStopDetailsDrawer
        open={selected?.details !== undefined}
        stop={selected?.details}
        number={selected?.number}
        onOpenChange={(isOpen) => !isOpen && setSelected(undefined)}
        onOpenOrder={onOpenOrder && selected && (() => onOpenOrder(selected.stop.orderId))}
      />
    </div>
  );
}
