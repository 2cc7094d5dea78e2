/*
 * Loads one tour, picks the stop that its driver should work on and runs the order of that stop
 * through DriverOrderExecution. That component calls the sheet renderer back with a panel and an
 * action, which TourBody places above the route and in the footer. A tour without an order to work
 * on is drawn by the same renderer with empty slots, so its route can still be read. Opening
 * another order is left to the caller throughout.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useQuery } from "@connectrpc/connect-query";
import { type RefObject, useMemo } from "react";
import { TourRoute, TourStageBar, TourUnavailable } from "#app/dispatch/tours/components";
import { OrderSheetHeadline, OrderSheetRow, OrderSheetStatusHeader } from "#app/order-detail/components";
import {
  hasFailedToLoad,
  resolveTimeZone,
  orderTransport as transport,
  useOnboardingStatus,
  useSession,
} from "#app/runtime";
import {
  inSequence,
  isTourStopFinished,
  ordersById,
  tourStopPosition,
  useTourDateFormatters,
  useTourStopViews,
} from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourService } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DrawerTitle, useLeave } from "#ui/overlays";
import { useDriverTourPresentation } from "../data/use-driver-tour-presentation";
import { driverTourStop } from "../rules/driver-tour-status";
import { type DriverExecutionSlots, DriverOrderExecution } from "./driver-order-execution";

type DriverTourSheetContentProps = {
  tourId: string;
  /** Asked before the drawer closes; true when there was something to leave first. */
  leaveRef?: RefObject<(() => boolean) | null>;
  onClose: () => void;
  onOpenOrder: (orderId: string) => void;
};

/** A tour from its driver's seat: the stop that comes now, and the route around it. */
export function DriverTourSheetContent({ tourId, leaveRef, onClose, onOpenOrder }: DriverTourSheetContentProps) {
  const t = useTranslations("tourSheet");
  const userId = useSession().data?.user.id;
  const organizationId = useOnboardingStatus().data?.activeOrganizationId;
  // Focus and reconnect refetch even data that still counts as fresh, because the tour can change
  // on the server while the page is in the background or offline.
  const query = useQuery(
    TourService.method.getTour,
    { id: tourId },
    { transport, refetchOnWindowFocus: "always", refetchOnReconnect: "always", meta: { silent: true } },
  );
  const { data } = query;
  const tour = data?.tour;
  // The failure comes before the check for a missing tour: a query that failed without data would
  // otherwise fall into the spinner below and stay there.
  if (hasFailedToLoad(query)) {
    return <TourUnavailable error={query.error} onRetry={query.refetch} onClose={onClose} />;
  }
  // The two ids are waited for as well, since the execution is keyed by them. The hidden title
  // names the drawer while there is no tour name yet.
  if (!tour || !userId || !organizationId) {
    return (
      <div className="flex flex-1 items-center justify-center p-6">
        <DrawerTitle className="sr-only">{t("loading")}</DrawerTitle>
        <Spinner className="size-6" />
      </div>
    );
  }
  // Used on both paths below. With an execution, close is the function that it passes in; without
  // one it is the plain onClose.
  const sheet = (slots: DriverExecutionSlots, close: () => void) => (
    <TourBody tour={tour} orders={data.orders} slots={slots} onClose={close} onOpenOrder={onOpenOrder} />
  );
  // The order id is part of the key below, so when a refetch moves the tour on to a stop of
  // another order, the execution starts anew. Two stops in a row of the same order keep it
  // mounted.
  const orderId = stopToWork(tour)?.orderId;
  if (!orderId) return sheet({}, onClose);
  return (
    <DriverOrderExecution
      key={`${organizationId} ${userId} ${orderId}`}
      organizationId={organizationId}
      userId={userId}
      orderId={orderId}
      onBack={onClose}
      onOpenOrder={onOpenOrder}
      leaveRef={leaveRef}
      renderDetails={sheet}
    />
  );
}

/**
 * Falls back in three steps: the stop that driverTourStop names, else the first unfinished one in
 * sequence, else the first of all. If it names none and stop 1 is finished while 2 and 3 are open,
 * the result is 2; if all three are finished, it is 1. A tour without stops gives undefined, and
 * the sheet is then drawn without an execution.
 */
function stopToWork(tour: Tour) {
  const stops = inSequence(tour.stops);
  return driverTourStop(tour) ?? stops.find((stop) => !isTourStopFinished(stop)) ?? stops[0];
}

type TourBodyProps = Pick<DriverTourSheetContentProps, "onClose" | "onOpenOrder"> & {
  tour: Tour;
  orders: readonly Order[];
  slots: DriverExecutionSlots;
};

function TourBody({ tour, orders: list, slots, onClose, onOpenOrder }: TourBodyProps) {
  const t = useTranslations();
  const leave = useLeave();
  // One zone, resolved from the tour, serves the shift window, the stop views and the route, so
  // their times can be compared with each other.
  const timeZone = resolveTimeZone(tour.timeZone);
  const format = useTourDateFormatters(timeZone);
  // Keeps the same lookup between renders while the list is the same, as both the stop views and
  // the route take it.
  const orders = useMemo(() => ordersById(list), [list]);
  const views = useTourStopViews(tour, orders, timeZone);
  const { name, statusLabel, toneClass, badgeClass, state } = useDriverTourPresentation()(tour);
  // Without the fallbacks of stopToWork: when driverTourStop names no stop, the headline shows the
  // tour name alone, although an order may still be worked on.
  const stop = driverTourStop(tour);
  const position = stop && tourStopPosition(tour, stop.stopId);
  const { start, end } = tour.shiftWindow ?? {};
  // Either end may be missing. 08:00 and 16:00 give "08:00–16:00", a start alone gives "08:00";
  // without a start the header gets no time label, even if there is an end.
  const times = [start, end].filter((time) => time !== undefined).map((time) => format.time(timestampDate(time)));
  return (
    <>
      <DrawerTitle className="sr-only">{name}</DrawerTitle>
      <OrderSheetStatusHeader
        statusLabel={statusLabel}
        timeLabel={start && joinFacts([format.day(timestampDate(start)), times.join("–")])}
        toneClass={toneClass}
        badgeClass={badgeClass}
        status={state.kind}
      />
      <div className="flex flex-col gap-3 border-b px-6 py-4">
        <TourStageBar tour={tour} />
        <OrderSheetHeadline
          headline={joinFacts([name, position && t("fleetDriver.execution.tour.position", position)])}
        />
      </div>
      <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto pb-6">
        {slots.panel && <div className="px-6 py-4 empty:hidden">{slots.panel}</div>}
        <OrderSheetRow label={t("orderSheet.section.route")} first={!slots.panel}>
          <TourRoute
            tour={tour}
            views={views}
            ordersById={orders}
            formatTime={format.time}
            ahead={2}
            currentLabel={t("tourSheet.route.now")}
            onOpenOrder={onOpenOrder}
          />
        </OrderSheetRow>
      </div>
      <div className="flex items-start gap-3 border-t px-6 py-4 max-sm:flex-wrap">
        <Button variant="secondary" className="h-14 max-sm:h-11 max-sm:w-full" onClick={() => leave(onClose)}>
          {t("orderSheet.footer.close")}
        </Button>
        {slots.action && <div className="min-w-0 flex-1 max-sm:order-first max-sm:basis-full">{slots.action}</div>}
      </div>
    </>
  );
}
