/*
 * Draws one row of the week grid: a header with the row's totals, then a cell for each day that
 * lists its tours and orders as small buttons. Within a cell tours come first and orders follow by
 * start time; what does not fit goes behind a button that calls onOpenDay. A drag starts at an
 * order's entry and ends on a cell, which checks its lane against the shared drag state, builds
 * the new instant from its own day and the order's old time of day, and hands both to onDropOrder.
 * The one piece of state kept here is whether a drag hovers over a cell.
 */
import { useState } from "react";
import { orderState } from "#app/order-detail/components";
import { formatZonedDateKey, formatZonedTime, zonedDateAndTimeToUtc } from "#app/runtime";
import { TourColorDot, tourLegendEntry, tourOrderIds, tourPresentation, useTourStatusLabel } from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { plannedMinutes } from "../rules/lane-layout";
import { isMovableOrder, orderReferenceLabel, orderSpan, scheduledStart } from "../rules/scheduled-order";
import { isTourOfDay, schedulerTourSpan } from "../rules/scheduled-tour";
import { laneAccepts, type SchedulerLane } from "../rules/scheduler-lanes";
import { SchedulerLaneHeader } from "./scheduler-lane-header";
import { DAY_COLUMN_CLASS, HATCHED_CLASS, hasLeft, readDraggedOrder, type SchedulerViewProps } from "./scheduler-view";
import { useOrderNotes } from "./use-order-notes";

/** A cell with more entries shows one less and says how many there are. */
const CELL_LIMIT = 4;
/**
 * Time of day for a dropped order that had none before, because a cell of the week tells the day
 * but no hour.
 */
const USUAL_TIME = "09:00";

/**
 * One row knows its own lane and not the others. Here orders and tours hold this lane's share of
 * the week, already picked out by the week view.
 */
type SchedulerWeekLaneProps = Omit<SchedulerViewProps, "lanes"> & {
  lane: SchedulerLane;
  days: readonly string[];
  today: string;
  onOpenDay: (day: string) => void;
};

const entryClass = cn(
  "relative flex h-6 w-full items-center gap-1.5 overflow-hidden rounded border border-trovela-creme bg-white ps-2.5 pe-1.5 text-start text-xs",
  "outline-none hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue",
);

/** One driver's week. */
export function SchedulerWeekLane({ lane, days, today, onOpenDay, ...props }: SchedulerWeekLaneProps) {
  const { orders, tours, ordersById, drivers, timeZone } = props;
  // Tours and single orders are measured together for the planned minutes in the header. An order
  // without a span yields an empty list, which flatMap drops. An empty week falls back to today as
  // the day that tour spans start from.
  const spans = [
    ...tours.map((tour) => schedulerTourSpan(tour, ordersById, days[0] ?? today, timeZone)),
    ...orders.flatMap((order) => orderSpan(order) ?? []),
  ];
  // With content-visibility the browser can skip drawing rows out of sight. The 52px are the
  // height it assumes for them, the same as the row's minimum, so the scrollbar stays about right.
  return (
    <section
      aria-label={lane.label}
      className="flex min-h-13 border-trovela-creme border-b [contain-intrinsic-size:auto_52px] [content-visibility:auto]"
    >
      <SchedulerLaneHeader
        lane={lane}
        driver={drivers.find(({ id }) => id === lane.id)}
        orderCount={orders.length + tours.reduce((sum, tour) => sum + tourOrderIds(tour).length, 0)}
        plannedMinutes={plannedMinutes(spans)}
      />
      {days.map((day) => (
        <WeekCell key={day} {...props} lane={lane} day={day} isToday={day === today} onOpenDay={onOpenDay} />
      ))}
    </section>
  );
}

type WeekCellProps = Omit<SchedulerWeekLaneProps, "days" | "today"> & { day: string; isToday: boolean };

function WeekCell({ lane, day, isToday, onOpenDay, ...props }: WeekCellProps) {
  const { orders, tours, ordersById, timeZone, drag, onDropOrder } = props;
  const t = useTranslations("fleetScheduler.calendar");
  const [isTarget, setTarget] = useState(false);
  // Checked against the shared drag state, since browsers keep the dragged data unreadable until
  // the drop. As a constant it also tells the compiler in onDrop that drag is defined.
  const accepts = drag !== undefined && laneAccepts(lane, drag.order);
  const entries = [
    ...tours
      .filter((tour) => isTourOfDay(tour, ordersById, day, timeZone))
      .map((tour) => <TourEntry key={tour.id} tour={tour} onOpen={(anchor) => props.onOpenTour(tour, anchor)} />),
    ...orders
      .filter((order) => {
        // An order without a start belongs to no cell. Days are compared in the schedule's zone:
        // 22:30 UTC on the 3rd is 00:30 on the 4th in a zone two hours ahead, so that order stands
        // under the 4th.
        const start = scheduledStart(order);
        return start && formatZonedDateKey(start, timeZone) === day;
      })
      .sort((a, b) => Date.parse(a.scheduledTime) - Date.parse(b.scheduledTime))
      .map((order) => <OrderEntry key={order.id} {...props} order={order} />),
  ];
  // The button takes one of the four places. Four entries give 0 and all are shown; six give 6 - 4
  // + 1 = 3, so three entries stay and the button speaks for the other three. The count is never
  // 1, as five entries already give 2.
  const hidden = entries.length > CELL_LIMIT ? entries.length - CELL_LIMIT + 1 : 0;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: dropping is for the mouse; an order's card moves it by keyboard
    <div
      data-day={day}
      className={cn(
        DAY_COLUMN_CLASS,
        "flex flex-col gap-1 bg-white p-1",
        isToday && "bg-blue-surface",
        drag && !accepts && HATCHED_CLASS,
        isTarget && accepts && "outline-2 outline-trovela-navy -outline-offset-2 outline-dashed",
      )}
      onDragOver={(event) => {
        // Leaving the default in place makes the browser refuse the drop, so a lane that does not
        // accept the order gets no drop from it.
        if (!accepts) return;
        event.preventDefault();
        setTarget(true);
      }}
      onDragLeave={(event) => hasLeft(event) && setTarget(false)}
      onDrop={(event) => {
        // A drop is not followed by a dragleave, so the outline would stay if this were not reset
        // before the early return.
        setTarget(false);
        const orderId = readDraggedOrder(event);
        if (!orderId || !accepts) return;
        event.preventDefault();
        // The order keeps its time on the clock, not its distance in hours: 14:30 dropped two days
        // later is 14:30 again, also when the clocks change in between.
        const time = drag.scheduledTime ? formatZonedTime(new Date(drag.scheduledTime), timeZone) : USUAL_TIME;
        const instant = zonedDateAndTimeToUtc(day, time, timeZone);
        if (instant) onDropOrder(orderId, instant, lane);
      }}
    >
      {hidden > 0 ? entries.slice(0, CELL_LIMIT - 1) : entries}
      {hidden > 0 && (
        <button
          type="button"
          onClick={() => onOpenDay(day)}
          className="rounded px-2.5 text-start text-trovela-blue text-xs leading-5 outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          {t("more", { count: hidden })}
        </button>
      )}
    </div>
  );
}

/**
 * A tour can be opened here but not dragged. The button passes itself as the anchor of the card,
 * and data-block lets the card find the tour's block again when this element has been replaced.
 * The number at the end counts the stops, not the orders.
 */
function TourEntry({ tour, onOpen }: { tour: Tour; onOpen: (anchor: HTMLElement) => void }) {
  const { label, color } = tourLegendEntry(tour);
  return (
    <button
      type="button"
      data-block={tour.id}
      title={joinFacts([label, useTourStatusLabel(tour)])}
      className={entryClass}
      onClick={({ currentTarget }) => onOpen(currentTarget)}
    >
      <span aria-hidden="true" className={cn("absolute inset-y-0 start-0 w-1", tourPresentation(tour).progressClass)} />
      <TourColorDot color={color} className="size-2" />
      <span className="min-w-0 flex-1 truncate font-medium">{label}</span>
      <span className="text-trovela-grey tabular-nums">{tour.stops.length}</span>
    </button>
  );
}

type OrderEntryProps = Pick<
  SchedulerViewProps,
  "organizationId" | "timeZone" | "pendingOrderIds" | "onOpenOrder" | "onDragStart" | "onDragEnd"
> & { order: Order };

function OrderEntry({
  order,
  organizationId,
  timeZone,
  pendingOrderIds,
  onOpenOrder,
  onDragStart,
  onDragEnd,
}: OrderEntryProps) {
  // While a change of the order is on its way, the entry cannot be dragged again, but a click
  // still opens its card.
  const isPending = pendingOrderIds.has(order.id);
  // Called without conflicts, so the tooltip of the week has no line about them.
  const { tooltip } = useOrderNotes(timeZone)(order);
  const { progressClass } = orderState(order, organizationId).presentation;
  return (
    <button
      type="button"
      data-block={order.id}
      title={tooltip}
      draggable={isMovableOrder(order, organizationId) && !isPending}
      className={cn(entryClass, isPending && "cursor-wait opacity-60")}
      onClick={({ currentTarget }) => onOpenOrder(order, currentTarget)}
      onDragStart={(event) => onDragStart(order, event)}
      onDragEnd={onDragEnd}
    >
      <span aria-hidden="true" className={cn("absolute inset-y-0 start-0 w-1", progressClass)} />
      <span className="text-trovela-grey tabular-nums">{formatZonedTime(new Date(order.scheduledTime), timeZone)}</span>
      <span className="min-w-0 truncate font-medium">{orderReferenceLabel(order)}</span>
    </button>
  );
}
