/*
 * Lets a dispatcher weigh a proposed stop order against the present one and answer it. The tour
 * and the proposal are each numbered into a lookup by stop id, and every open stop of the proposal
 * then shows its new number and, where it moved, its old one. The component keeps no state:
 * applying and discarding are callbacks, and the caller reports through a flag that applying is
 * under way.
 */
import { RouteCostComparison, StopNumberBadge } from "#app/order-creation/components/stops";
import type { TourOptimization } from "#app/tours";
import { isTourStopFinished, type OrdersById, tourStopName, tourStopNumbers } from "#app/tours";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

type TourOptimizationPanelProps = {
  tour: Tour;
  orders: OrdersById;
  proposal: NonNullable<TourOptimization["proposal"]>;
  /**
   * While true, both buttons are disabled, so a proposal can't be discarded or applied again
   * halfway through.
   */
  isApplying: boolean;
  onApply: () => void;
  onDiscard: () => void;
};

/** The quicker order of stops beside the one of now, before anybody has to decide. */
export function TourOptimizationPanel({
  tour,
  orders,
  proposal,
  isApplying,
  onApply,
  onDiscard,
}: TourOptimizationPanelProps) {
  const t = useTranslations("fleetScheduler.tourPlanner.optimizer");
  const tOrder = useTranslations("routeOrder");
  const before = tourStopNumbers(tour);
  // The proposal's order lies in the array itself, so each copied stop gets its place, counted
  // from 1, as its sequence. Finished stops are numbered too and only filtered out of the list
  // below, so hiding them doesn't shift the numbers that remain.
  const after = tourStopNumbers({ stops: proposal.stops.map((stop, place) => ({ ...stop, sequence: place + 1 })) });
  return (
    <section aria-label={t("found")} className="flex flex-col gap-3 rounded-lg border border-trovela-navy p-4 text-sm">
      <div role="status">
        <p className="font-semibold">{t("found")}</p>
        <RouteCostComparison cost={proposal.cost} baseline={proposal.baseline} className="text-trovela-grey" />
      </div>
      <ol className="flex flex-col gap-1.5">
        {proposal.stops
          .filter((stop) => !isTourStopFinished(stop))
          .map((stop) => {
            const number = after.get(stop.stopId) ?? 0;
            // Undefined for a stop that has no number in the tour, which then gets no note. A stop
            // that goes from 4 to 2 shows 2 with the former position 4; one that stays at 3 shows
            // 3 alone.
            const former = before.get(stop.stopId);
            return (
              <li key={stop.stopId} className="flex items-center gap-2">
                <StopNumberBadge number={number} />
                <span className="min-w-0 truncate">{tourStopName(stop, orders.get(stop.orderId))}</span>
                {former !== undefined && former !== number && (
                  <span className="shrink-0 text-trovela-grey text-xs">{tOrder("was", { position: former })}</span>
                )}
              </li>
            );
          })}
      </ol>
      <div className="flex gap-2">
        <Button size="chat" className="h-10" disabled={isApplying} onClick={onApply}>
          {t("apply")}
        </Button>
        <Button size="chat" variant="outline" className="h-10 border" disabled={isApplying} onClick={onDiscard}>
          {t("discard")}
        </Button>
      </div>
    </section>
  );
}
