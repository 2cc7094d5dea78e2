/*
 * Holds the state of the scheduler page and connects its parts: mode and day choose the dates,
 * useSchedulerData loads them, and the day or week view draws them. The views report clicks, drags
 * and drops back through one shared set of props; a click opens a quick card, a drop goes to
 * useSchedulerChanges. Cards lead on to the order or tour overlay, and the tour planner and the
 * series sheet stand beside them. Each step closes its own card or sheet before it opens the next.
 */
import { type DragEvent, useMemo, useState } from "react";
import type { DispatchView } from "#app/dispatch/board";
import { DispatchOverlayHost, useDispatchOverlays } from "#app/dispatch/board/components";
import { TourPlannerDrawer } from "#app/dispatch/tours/planner";
import type { FleetDriver } from "#app/fleet/drivers";
import { VehicleTypesProvider } from "#app/order-detail/components";
import { SeriesSheet } from "#app/order-detail/series/components";
import { pickupWindow } from "#app/orders";
import { addDaysToDateKey, hasFailedToLoad, DISPLAY_TIME_ZONE as timeZone, useToday } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { TourSheetOpenerProvider } from "#app/tours/opener";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { OrderQuickCard } from "../components/order-quick-card";
import { SchedulerDayView } from "../components/scheduler-day-view";
import { SchedulerToolbar } from "../components/scheduler-toolbar";
import { type SchedulerDrag, type SchedulerViewProps, writeDraggedOrder } from "../components/scheduler-view";
import { SchedulerWeekView } from "../components/scheduler-week-view";
import { OrderDataErrorPanel, TourDataErrorPanel } from "../components/tour-data-error-panel";
import { TourQuickCard } from "../components/tour-quick-card";
import { useSchedulerChanges } from "../data/use-scheduler-changes";
import { useSchedulerData } from "../data/use-scheduler-data";
import { isMovableOrder, orderDuration } from "../rules/scheduled-order";
import { buildSchedulerLanes, findLaneDriver } from "../rules/scheduler-lanes";
import { type SchedulerMode, schedulerDays } from "../rules/scheduler-time";

/**
 * An order is kept by id and looked up on each render, so its card goes when the order does. A
 * tour is kept whole, so its card can fall back on the version that was clicked when the tour is
 * no longer in the list.
 */
type QuickCard =
  { kind: "order"; orderId: string; anchor: HTMLElement } | { kind: "tour"; tour: Tour; anchor: HTMLElement };

/**
 * A new empty list on each render would make the lanes be built again each time while the drivers
 * load.
 */
const NO_DRIVERS: FleetDriver[] = [];

/** The fleet's days and weeks: who drives what, and when. */
export default function FleetSchedulerWorkspace({ defaultView }: { defaultView: DispatchView }) {
  const t = useTranslations("fleetScheduler");
  const tViews = useTranslations("fleetDispatch.toolbar");
  const tBoard = useTranslations("dispatchBoard");
  const today = useToday(timeZone);
  // The mode also sets the length of a step in the toolbar: one day in the day view, 7 days in the
  // week view. Switching it leaves the anchor day alone.
  const [mode, setMode] = useState<SchedulerMode>("day");
  // While the calendar stands on today, it goes on with the day; a day that somebody chose stays.
  const [chosenDay, setChosenDay] = useState<string>();
  const anchor = chosenDay ?? today;
  // Picking today clears the choice and does not store the date. Chosen on the 5th, the 5th turns
  // into the 6th after midnight; a chosen 4th stays the 4th.
  const setAnchor = (day: string) => setChosenDay(day === today ? undefined : day);
  const [drag, setDrag] = useState<SchedulerDrag>();
  const [card, setCard] = useState<QuickCard>();
  // The planner starts on the later of the shown day and today, found by sorting the two day keys
  // as text: with the 2nd shown and the 5th as today, it proposes the 5th.
  const [isPlanning, setPlanning] = useState(false);
  const [seriesId, setSeriesId] = useState<string>();
  // Kept as the same array between renders, because the week view's rows depend on it and would be
  // worked out again otherwise.
  const days = useMemo(() => schedulerDays(mode, anchor), [mode, anchor]);

  const data = useSchedulerData(days, timeZone);
  const { organizationId, companyRules, orderQueries, tourQuery, orders, ordersById, tours, jobCounts } = data;
  const drivers = data.drivers.data ?? NO_DRIVERS;
  // Reads both order lists and the tours again, also when one of them alone has failed, so that
  // they fit together.
  const refetch = () => {
    for (const query of [...orderQueries, tourQuery]) query.refetch();
  };
  const changes = useSchedulerChanges({ organizationId, ordersById, timeZone, refetch });
  const { overlays, dispatch, openOrder, closeOrder, openTour, isTourOpen } = useDispatchOverlays();
  // Orders and tours take part as well as drivers, and two labels are for work without a listed
  // driver. The lanes are therefore built again when the orders or tours change, not just with the
  // driver list.
  const lanes = useMemo(() => {
    const labels = { scheduledUnassigned: t("lanes.scheduledUnassigned"), unknownDriver: t("lanes.unknownDriver") };
    return buildSchedulerLanes(drivers, orders, labels, tours, companyRules);
  }, [drivers, orders, tours, companyRules, t]);

  // Both updates come from one event, so React draws them together and no other day flashes up in
  // between.
  const openDay = (day: string) => {
    setMode("day");
    setAnchor(day);
  };
  const view: SchedulerViewProps = {
    lanes,
    orders,
    ordersById,
    tours,
    drivers,
    organizationId,
    timeZone,
    drag,
    pendingOrderIds: changes.pendingOrderIds,
    reservedOrderIds: data.reservedOrderIds,
    onOpenOrder: ({ id }, element) => setCard({ kind: "order", orderId: id, anchor: element }),
    onOpenTour: (tour, element) => setCard({ kind: "tour", tour, anchor: element }),
    onDragStart: (order: Order, event: DragEvent) => {
      // The id travels with the event for the drop to read. The rest goes into state, since the
      // cells need it while the order hovers over them.
      writeDraggedOrder(event, order.id);
      const { scheduledTime } = order;
      setDrag({ order, scheduledTime, durationMinutes: orderDuration(order), pickupWindow: pickupWindow(order) });
    },
    onDragEnd: () => setDrag(undefined),
    onDropOrder: (orderId, instant, lane) => {
      // The block may leave its lane before it could tell that the drag has ended.
      setDrag(undefined);
      // A lane whose id is no listed driver's gives undefined here, and the move then changes the
      // time and leaves the assignment as it is.
      changes.moveScheduledOrder(orderId, { instant, driver: drivers.find(({ id }) => id === lane.id) });
    },
  };
  // It closes when a colleague cancels the order or takes it off the schedule.
  const order = card?.kind === "order" ? orders.find(({ id }) => id === card.orderId) : undefined;
  // A change under way blocks another one, just as the lock in useSchedulerChanges does, but
  // visibly. The value may be undefined without an order, hence the comparison with true further
  // down.
  const canChange = order && isMovableOrder(order, organizationId) && !changes.pendingOrderIds.has(order.id);
  // Also called during rendering just below. React then renders again at once, and since the card
  // is gone by then, the condition does not hold a second time.
  const closeCard = () => setCard(undefined);
  // An order that comes back to the schedule comes without its card.
  if (card?.kind === "order" && !order) closeCard();

  // The order of the checks matters: failures come before waiting, because a failed query may have
  // no data either and would leave the skeleton standing for good.
  function content() {
    if (hasFailedToLoad(tourQuery)) return <TourDataErrorPanel onRetry={() => tourQuery.refetch()} />;
    // Without one of them, somebody who drives would look free.
    if (orderQueries.some(hasFailedToLoad)) return <OrderDataErrorPanel onRetry={refetch} />;
    // Both order lists must be there, not just one, before anything is drawn.
    const isRead = tourQuery.data && orderQueries.every((query) => query.data);
    // Drivers have their own branch, as NotRead covers both their failure and their loading.
    if (!data.drivers.data) {
      return <NotRead of={data.drivers} failed={tBoard("driversFailed")} waiting={<SchedulerSkeleton />} />;
    }
    if (!isRead) return <SchedulerSkeleton />;
    return mode === "day" ? (
      <SchedulerDayView {...view} day={anchor} onResizeOrder={changes.resizeScheduledOrder} />
    ) : (
      <SchedulerWeekView {...view} days={days} onOpenDay={openDay} />
    );
  }

  return (
    <TourSheetOpenerProvider open={openTour}>
      <VehicleTypesProvider>
        <div className="flex h-[calc(100dvh-var(--dashboard-header-height))] flex-col bg-trovela-creme lg:h-full">
          <h1 className="sr-only">{tViews("scheduler")}</h1>
          <SchedulerToolbar
            mode={mode}
            days={days}
            anchor={anchor}
            today={today}
            defaultView={defaultView}
            onModeChange={setMode}
            onMove={(step) => setAnchor(addDaysToDateKey(anchor, mode === "day" ? step : 7 * step))}
            onToday={() => setAnchor(today)}
            onPickDate={setAnchor}
            onPlanTour={() => setPlanning(true)}
          />
          <div className="min-h-0 flex-1">{content()}</div>
        </div>
        {card && order && (
          <OrderQuickCard
            key={order.id}
            order={order}
            anchor={card.anchor}
            drivers={drivers}
            currentDriver={currentDriver(order, drivers)}
            companyRules={companyRules}
            defaultDate={anchor}
            timeZone={timeZone}
            canChange={canChange === true}
            canUnschedule={canChange === true && order.scheduledTime !== ""}
            onClose={closeCard}
            onSave={({ instant, driverId, duration }) => {
              // Closed before the move is sent, so the card does not stay open over an order that
              // is changing.
              closeCard();
              // A driverId that matches nobody on the list leaves the assignment untouched and
              // saves time and duration.
              const driver = drivers.find(({ id }) => id === driverId);
              changes.moveScheduledOrder(order.id, { instant, driver, duration });
            }}
            onUnschedule={() => {
              closeCard();
              // An empty move has no instant, which takes the order off the schedule; driver and
              // duration are kept.
              changes.moveScheduledOrder(order.id, {});
            }}
            onDetails={() => {
              closeCard();
              openOrder(order.id);
            }}
          />
        )}
        {card?.kind === "tour" && (
          <TourQuickCard
            key={card.tour.id}
            tour={tours.find(({ id }) => id === card.tour.id) ?? card.tour}
            anchor={card.anchor}
            drivers={drivers}
            timeZone={timeZone}
            onClose={closeCard}
            onDetails={() => {
              // The card goes first, so that it does not stay open beside the tour's details.
              closeCard();
              openTour(card.tour.id);
            }}
          />
        )}
        <TourPlannerDrawer
          open={isPlanning}
          organizationId={organizationId}
          defaultDate={[anchor, today].sort().at(-1) ?? today}
          timeZone={timeZone}
          onClose={() => setPlanning(false)}
          onCreated={({ id }) => {
            // The planner makes way for the tour it has just created, which is opened by its id.
            setPlanning(false);
            openTour(id);
          }}
          onSeriesCreated={(id) => {
            // A new series leads to its own sheet, not to one of its tours.
            setPlanning(false);
            setSeriesId(id);
          }}
        />
        <SeriesSheet
          seriesId={seriesId}
          organizationId={organizationId}
          onClose={() => setSeriesId(undefined)}
          onOpenTour={(id) => {
            // The sheet closes before the overlay opens, so the two are not open together.
            setSeriesId(undefined);
            openTour(id);
          }}
          onOpenOrder={(id) => {
            setSeriesId(undefined);
            openOrder(id);
          }}
        />
        <DispatchOverlayHost
          board={{ organizationId, drivers: data.drivers, orders: { orders }, jobCounts }}
          overlays={overlays}
          dispatch={dispatch}
          onCloseOrder={closeOrder}
          onOpenOrder={openOrder}
          isTourOpen={isTourOpen}
        />
      </VehicleTypesProvider>
    </TourSheetOpenerProvider>
  );
}

/** Who has the order, also when he is on the fleet's list no longer. */
function currentDriver(
  { assignment }: Order,
  drivers: readonly FleetDriver[],
): Pick<FleetDriver, "id" | "name"> | undefined {
  // No assignment gives undefined, which differs from an assigned person who is missing from the
  // list.
  if (!assignment) return undefined;
  // Someone missing from the list is pieced together from the assignment: memberId goes before
  // driverUserId, and the fixed id external stands in when both are empty. With memberId m7 and a
  // snapshotName, the result is m7 with that name; without any name it is an empty text.
  const { memberId, driverUserId, snapshotName, externalAssignee } = assignment;
  return (
    findLaneDriver(drivers, assignment) ?? {
      id: memberId || driverUserId || "external",
      name: snapshotName || externalAssignee?.name || "",
    }
  );
}

/**
 * Ten blank rows as tall as the lowest row of the week, so the page keeps its shape until the data
 * arrives.
 */
function SchedulerSkeleton() {
  return (
    <div aria-busy="true" className="flex flex-col gap-px">
      {Array.from({ length: 10 }, (_, row) => row).map((row) => (
        <Skeleton key={row} className="h-13 rounded-none bg-white" />
      ))}
    </div>
  );
}
