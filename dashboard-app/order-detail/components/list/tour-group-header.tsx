/*
 * Draws the line that stands above the orders of one tour in a list. The outer component looks the
 * tour up and shows its bare reference until there is one. Only then is the summary mounted, so
 * the queries for vehicles and drivers are set up with a tour in hand. The summary takes its
 * stage, progress and counts from the tour itself and needs the orders of the page merely as a
 * last source for the plate.
 */
import { useQuery } from "@tanstack/react-query";
import { type FleetDriverList, fleetDriversQueryOptions } from "#app/fleet/drivers";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { formatTourReference, stripTourPrefix } from "#app/orders";
import {
  currentTourStop,
  TourColorDot,
  tourColor,
  tourOrderIds,
  tourPresentation,
  tourStopPosition,
  tourStopTotal,
  useListedTour,
  useTourStatusLabel,
} from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import { OrderProgressSegments } from "../drawer/order-progress-segments";

export type TourGroupHeaderProps = {
  tourId: string;
  organizationId: string;
  /** The tour's orders of this page. */
  orders: readonly Order[];
  onOpenTour: (tourId: string) => void;
};

/** A tour above its orders in a list: where it stands, who drives it, and the way to it. */
export function TourGroupHeader({ tourId, organizationId, orders, onOpenTour }: TourGroupHeaderProps) {
  const t = useTranslations("tourSheet");
  // The first order's scheduled time goes into the lookup beside the id. Without orders it is an
  // empty string, so an empty page does not throw here.
  const tour = useListedTour({ tourId, scheduledTime: orders[0]?.scheduledTime ?? "" }, organizationId);
  const reference = formatTourReference(tourId);
  return (
    <div className="flex min-h-10 items-center gap-x-3 gap-y-1 text-sm max-sm:flex-wrap">
      <TourColorDot color={tourColor(tourId)} />
      {tour ? (
        <TourSummary tour={tour} organizationId={organizationId} orders={orders} />
      ) : (
        <span className="min-w-0 flex-1 font-semibold">{reference}</span>
      )}
      <Button variant="outline" size="chat" className="ms-auto h-8 border" onClick={() => onOpenTour(tourId)}>
        {t("actions.openTour")}
      </Button>
    </div>
  );
}

type TourSummaryProps = { tour: Tour; organizationId: string; orders: readonly Order[] };

function TourSummary({ tour, organizationId, orders }: TourSummaryProps) {
  const t = useTranslations("tourSheet");
  const tPosition = useTranslations("fleetDriver.execution.tour");
  const { vehicles } = useAllFleetVehicles(organizationId);
  // The member id is tried against the whole list before the user id is tried at all. Since the
  // query selects just the name, a new list with the same name in it does not draw the summary
  // again.
  const nameOfDriver = ({ drivers }: FleetDriverList) =>
    (
      drivers.find(({ memberId }) => memberId === tour.assignedMemberId) ??
      drivers.find(({ userId }) => userId === tour.assignedDriverUserId)
    )?.name;
  // Drivers report every few seconds, which nothing here depends on.
  const { data: driverName } = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: nameOfDriver,
    meta: { silent: true },
  });
  const { badgeClass, progressClass, stage, state } = tourPresentation(tour);
  const statusLabel = useTourStatusLabel(tour);
  // A place is sought only while the tour is in progress. Otherwise both values stay undefined,
  // and the facts below fall back to counts.
  const current = state.kind === "in_progress" ? currentTourStop(tour) : undefined;
  const position = current && tourStopPosition(tour, current.stopId);
  const vehicle = vehicles.find(({ id }) => id === tour.assignedFleetVehicleId);
  // An empty plate must count as none, hence `||` and not `??`. The order is full plate, masked
  // plate, then the first masked plate that isn't empty among the orders' own snapshots.
  const plate =
    vehicle?.licensePlate ||
    vehicle?.maskedPlate ||
    orders.map(({ assignment }) => assignment?.vehicleSnapshot?.maskedPlate).find(Boolean);
  // With a position the line holds position, driver and plate; without one it holds stops, orders,
  // driver and plate. The counts come from the tour because `orders` covers this page alone: with
  // 3 of 12 orders on the page, it still says 12.
  const facts = [
    ...(position
      ? [tPosition("position", position)]
      : [t("stopCount", { count: tourStopTotal(tour) }), t("orderCount", { count: tourOrderIds(tour).length })]),
    driverName,
    plate,
  ];
  return (
    <>
      <span className="shrink-0 font-semibold">
        {t("tourName", { name: stripTourPrefix(tour.label) || formatTourReference(tour.id) })}
      </span>
      <Badge className={badgeClass}>{statusLabel}</Badge>
      <OrderProgressSegments
        activeSegmentIndex={stage.activeSegmentIndex}
        completedSegments={stage.completedSegments}
        paused={stage.paused}
        progressClass={progressClass}
        className="w-24 shrink-0 max-lg:hidden"
      />
      <span className="min-w-0 flex-1 truncate text-trovela-grey max-sm:order-1 max-sm:basis-full">
        {joinFacts(facts)}
      </span>
    </>
  );
}
