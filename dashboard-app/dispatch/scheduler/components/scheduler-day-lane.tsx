/*
 * Draws one lane of the day view: its header, the hour lines, tours, orders with their pickup
 * windows, and the spot where a dragged order would land. The orders and tours are first turned
 * into spans, packed into rows and searched for overlaps; the rendering then converts minutes of
 * the day into shares of the visible hours. Dropping and resizing keep a preview in local state
 * and hand the result to the parent. Positions are percentages, while the lane's height and rows
 * are pixels.
 */
import { type DragEvent, useMemo, useState } from "react";
import { pickupWindow } from "#app/orders";
import { clockOfMinute } from "#app/runtime";
import { tourLegendEntry, tourOrderIds } from "#app/tours";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { cn } from "#ui/foundation";
import { packSpans, plannedMinutes, spanOverlaps } from "../rules/lane-layout";
import { isMovableOrder, orderDuration, orderReferenceLabel, orderSpan } from "../rules/scheduled-order";
import { schedulerTourSpan } from "../rules/scheduled-tour";
import { laneAccepts, type SchedulerLane } from "../rules/scheduler-lanes";
import {
  type DaySpan,
  instantOfMinute,
  isOutsideWindow,
  minuteAtShare,
  minuteOfDay,
  STEP_MINUTES,
  shareOfMinute,
  type TimeSpan,
  toDaySpan,
  type VisibleHours,
} from "../rules/scheduler-time";
import { DurationHandle } from "./duration-handle";
import { SchedulerLaneHeader } from "./scheduler-lane-header";
import { SchedulerOrderBlock } from "./scheduler-order-block";
import { SchedulerTourBlock } from "./scheduler-tour-block";
import { HATCHED_CLASS, hasLeft, readDraggedOrder, type SchedulerViewProps } from "./scheduler-view";

/**
 * A row is 8 pixels taller than its block. The pickup window's line lies in that gap, 2 pixels
 * below the block and 3 pixels high.
 */
const BLOCK_HEIGHT = 44;
const ROW_HEIGHT = 52;
const LANE_PADDING = 5;

type SchedulerDayLaneProps = Omit<SchedulerViewProps, "lanes"> & {
  lane: SchedulerLane;
  day: string;
  hours: VisibleHours;
  /** Of the time line, in pixels. */
  width: number;
  /** The current minute of the shown day. */
  nowMinute: number | undefined;
  /**
   * Without it, the orders get no handle to pull at.
   */
  onResizeOrder?: ((order: Order, minutes: number) => void) | undefined;
};

/**
 * isCommitted is false during the pull and true once the new length has been handed to the parent.
 */
type ResizePreview = { orderId: string; minutes: number; isCommitted: boolean };

/** One driver's day. */
export function SchedulerDayLane({
  lane,
  day,
  hours,
  width,
  nowMinute,
  orders,
  ordersById,
  tours,
  drivers,
  organizationId,
  timeZone,
  drag,
  pendingOrderIds,
  onOpenOrder,
  onOpenTour,
  onDragStart,
  onDragEnd,
  onDropOrder,
  onResizeOrder,
}: SchedulerDayLaneProps) {
  const [dropMinute, setDropMinute] = useState<number>();
  // A committed preview is dropped in the first render that does not find its order in
  // pendingOrderIds. The parent therefore has to mark the order as pending in the same update as
  // onResizeOrder, or the block jumps back to its old length.
  const [resize, setResize] = useState<ResizePreview>();
  // What was pulled at stays so until the platform has answered.
  if (resize?.isCommitted && !pendingOrderIds.has(resize.orderId)) setResize(undefined);

  // Dragging and resizing render the lane again and again, but change none of these inputs, so the
  // layout is kept. Lanes marked as unassigned or unknown skip the search for overlaps and show no
  // conflicts.
  const layout = useMemo(
    () =>
      layOutLane({ orders, tours, ordersById, day, timeZone, findsConflicts: !lane.isUnassigned && !lane.isUnknown }),
    [orders, tours, ordersById, day, timeZone, lane.isUnassigned, lane.isUnknown],
  );
  const { spans, rowOf, rowCount, overlaps, nameOf, orderCount } = layout;
  // Takes 5 pixels off the space below the last row. Two rows give 104 + 10 - 5 = 109 pixels, and
  // the last window line ends at 106.
  const height = rowCount * ROW_HEIGHT + 2 * LANE_PADDING - (ROW_HEIGHT - BLOCK_HEIGHT - 3);
  const accepts = drag !== undefined && laneAccepts(lane, drag.order);
  // Pixels per minute, for the parts that need real lengths: 1200 pixels over 10 hours make 2.
  const minuteWidth = width / (hours.hourCount * 60);
  // For a point in time; a length has to go through widthOf, which ignores where the visible hours
  // begin.
  const percent = (minute: number) => `${shareOfMinute(minute, hours) * 100}%`;
  // With 10 visible hours, 90 minutes take 15% of the line.
  const widthOf = (minutes: number) => `${(minutes / (hours.hourCount * 60)) * 100}%`;
  // The second row begins at 5 + 52 = 57 pixels. An id without a row lands in the first one.
  const place = (id: string, { start, end }: DaySpan) => ({
    left: percent(start),
    width: widthOf(end - start),
    top: LANE_PADDING + (rowOf.get(id) ?? 0) * ROW_HEIGHT,
    height: BLOCK_HEIGHT,
  });
  // A line without any width counts as its left end, which avoids a division by zero.
  const minuteUnder = ({ clientX, currentTarget }: DragEvent) => {
    const line = currentTarget.getBoundingClientRect();
    return minuteAtShare(line.width > 0 ? (clientX - line.left) / line.width : 0, hours);
  };
  // Serves only the colour of the drop marker; the drop itself works out its instant anew.
  const dropInstant = dropMinute === undefined ? null : instantOfMinute(day, dropMinute, timeZone);

  return (
    <section
      aria-label={lane.label}
      className="flex border-trovela-creme border-b [content-visibility:auto]"
      style={{ height, containIntrinsicSize: `auto ${height}px` }}
    >
      <SchedulerLaneHeader
        lane={lane}
        driver={drivers.find(({ id }) => id === lane.id)}
        orderCount={orderCount}
        plannedMinutes={plannedMinutes(spans.map(({ span }) => span))}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: dropping is for the mouse; an order's card moves it by keyboard */}
      <div
        className={cn("relative min-w-0 flex-1 overflow-clip bg-white", drag && !accepts && HATCHED_CLASS)}
        onDragOver={(event) => {
          // The browser permits a drop only where dragover is prevented, so returning early is
          // what makes a lane refuse the order.
          if (!accepts) return;
          event.preventDefault();
          setDropMinute(minuteUnder(event));
        }}
        onDragLeave={(event) => hasLeft(event) && setDropMinute(undefined)}
        onDrop={(event) => {
          // Cleared before the checks, so the marker also goes when the drop is refused.
          setDropMinute(undefined);
          const orderId = readDraggedOrder(event);
          if (!orderId || !accepts) return;
          event.preventDefault();
          // Uses the position of the drop itself, not the minute of the last dragover. If the
          // minute yields no instant, nothing is dropped.
          const instant = instantOfMinute(day, minuteUnder(event), timeZone);
          if (instant) onDropOrder(orderId, instant, lane);
        }}
      >
        <HourLines hourCount={hours.hourCount} />
        {nowMinute !== undefined && (
          <>
            <span className="absolute inset-y-0 start-0 bg-trovela-navy/4" style={{ width: percent(nowMinute) }} />
            <span className="absolute inset-y-0 w-px bg-red-progress" style={{ left: percent(nowMinute) }} />
          </>
        )}
        {tours.map((tour) => {
          const entry = spans.find(({ span }) => span.id === tour.id);
          if (!entry) return null;
          return (
            <SchedulerTourBlock
              key={tour.id}
              tour={tour}
              ordersById={ordersById}
              span={entry.span}
              width={(entry.minutes.end - entry.minutes.start) * minuteWidth}
              hasConflict={overlaps.has(tour.id)}
              style={place(tour.id, entry.minutes)}
              onOpen={(anchor) => onOpenTour(tour, anchor)}
            />
          );
        })}
        {orders.map((order) => {
          const window = pickupWindow(order);
          // A window with one end known uses it for both, so it becomes a point in time.
          const [first, last] = [window?.start ?? window?.end, window?.end ?? window?.start];
          if (!first || !last) return null;
          const start = minuteOfDay(first, day, timeZone);
          // Keeps such a point visible: a lone 10:00 runs from minute 600 to 600 + STEP_MINUTES.
          const end = Math.max(start + STEP_MINUTES, minuteOfDay(last, day, timeZone));
          // Takes the row of the order's own block, so the line lies right under it.
          const { left, width: length, top } = place(order.id, { id: order.id, start, end });
          return (
            <span
              key={order.id}
              className="absolute h-[3px] rounded-full bg-sky-progress/50"
              style={{ left, width: length, top: top + BLOCK_HEIGHT + 2 }}
            />
          );
        })}
        {orders.map((order) => {
          // An order without a span has no block.
          const minutes = spans.find(({ span }) => span.id === order.id)?.minutes;
          if (!minutes) return null;
          const isPending = pendingOrderIds.has(order.id);
          const current = orderDuration(order);
          // The preview changes the block and its handle, but not the layout. Rows and conflicts
          // stay put during a pull, and nothing jumps under the pointer.
          const duration = resize?.orderId === order.id ? resize.minutes : current;
          // Draws at least one step, however short the order is, and builds the end from the
          // duration so that a preview shows.
          const end = minutes.start + Math.max(STEP_MINUTES, duration);
          return (
            <SchedulerOrderBlock
              key={order.id}
              order={order}
              organizationId={organizationId}
              timeZone={timeZone}
              durationMinutes={duration}
              conflicts={(overlaps.get(order.id) ?? []).map((id) => nameOf.get(id) ?? "")}
              isPending={isPending}
              style={place(order.id, { ...minutes, end })}
              onOpen={(anchor) => onOpenOrder(order, anchor)}
              onDragStart={(event) => onDragStart(order, event)}
              onDragEnd={onDragEnd}
            >
              {onResizeOrder && !isPending && isMovableOrder(order, organizationId) && (
                <DurationHandle
                  start={minutes.start}
                  latestEnd={hours.endHour * 60}
                  duration={duration}
                  minuteWidth={minuteWidth}
                  onPreview={(preview) => setResize({ orderId: order.id, minutes: preview, isCommitted: false })}
                  onCancel={() => setResize(undefined)}
                  onCommit={(committed) => {
                    // A pull that ends at the stored length just drops the preview and sends
                    // nothing to the parent.
                    if (committed === current) return setResize(undefined);
                    setResize({ orderId: order.id, minutes: committed, isCommitted: true });
                    onResizeOrder(order, committed);
                  }}
                />
              )}
            </SchedulerOrderBlock>
          );
        })}
        {accepts && dropMinute !== undefined && (
          <span
            className={cn(
              "pointer-events-none absolute inset-y-1 rounded-md border-2 border-dashed bg-white/80 px-1.5 font-semibold text-xs tabular-nums",
              dropInstant && isOutsideWindow(dropInstant, drag.pickupWindow)
                ? "border-amber-progress text-amber-text"
                : "border-trovela-navy text-trovela-navy",
            )}
            style={{ left: percent(dropMinute), width: widthOf(drag.durationMinutes) }}
          >
            {clockOfMinute(dropMinute)}
          </span>
        )}
      </div>
    </section>
  );
}

/** A line for each hour and a fainter one between. */
function HourLines({ hourCount }: { hourCount: number }) {
  // The lines ignore the pointer, so they do not disturb a drag. Ten hours give tiles of 10% and,
  // for the fainter half hours, 5%.
  const lines =
    "pointer-events-none absolute inset-0 bg-[linear-gradient(to_right,var(--color-trovela-creme)_1px,transparent_1px)]";
  return (
    <>
      <span className={lines} style={{ backgroundSize: `${100 / hourCount}% 100%` }} />
      <span className={cn(lines, "opacity-40")} style={{ backgroundSize: `${50 / hourCount}% 100%` }} />
    </>
  );
}

type LaneContent = {
  orders: readonly Order[];
  tours: readonly Tour[];
  ordersById: ReadonlyMap<string, Order>;
  day: string;
  timeZone: string;
  findsConflicts: boolean;
};

/**
 * Works out everything about the lane that does not depend on its width or the visible hours,
 * which is why resizing the window does not need it again.
 */
function layOutLane({ orders, tours, ordersById, day, timeZone, findsConflicts }: LaneContent) {
  const tourSpans = tours.map((tour) => schedulerTourSpan(tour, ordersById, day, timeZone));
  // Orders without a span drop out here, yet they still count in orderCount.
  const all: TimeSpan[] = [...tourSpans, ...orders.flatMap((order) => orderSpan(order) ?? [])];
  // Packing and overlaps use the full spans; minutes holds their place on the shown day. The count
  // adds the orders inside tours to the loose ones: 3 loose orders and a tour of 4 make 7.
  return {
    ...packSpans(all),
    spans: all.map((span) => ({ span, minutes: toDaySpan(span, day, timeZone) })),
    overlaps: findsConflicts ? spanOverlaps(all) : new Map<string, string[]>(),
    nameOf: new Map([
      ...tours.map((tour) => [tour.id, tourLegendEntry(tour).label] as const),
      ...orders.map((order) => [order.id, orderReferenceLabel(order)] as const),
    ]),
    orderCount: orders.length + tours.reduce((sum, tour) => sum + tourOrderIds(tour).length, 0),
  };
}
