/*
 * Draws one day of the schedule as a scrollable chart, with a bar of hours on top and a row for
 * each lane. Tours and orders are first narrowed down to the day; their spans decide which hours
 * are shown, and the number of hours sets the least width. The bar is then measured, and its width
 * in pixels goes to the lanes together with the hours and the current minute. The clock moves the
 * red badge, while the scroll position is set only when the day changes.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { clockOfMinute, formatZonedTime, useNow } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { laneContents } from "../rules/lane-contents";
import { orderSpan } from "../rules/scheduled-order";
import { isTourOfDay, schedulerTourSpan } from "../rules/scheduled-tour";
import { minuteOfDay, overlapsDay, shareOfMinute, toDaySpan, visibleHours } from "../rules/scheduler-time";
import { LaneInSight } from "./lane-in-sight";
import { SchedulerDayLane } from "./scheduler-day-lane";
import { LANE_HEADER_CLASS, type SchedulerViewProps } from "./scheduler-view";

/**
 * The least number of pixels for an hour: 14 hours need 1064. In a wider window the bar of hours
 * grows beyond that.
 */
const HOUR_WIDTH = 76;
/**
 * Has to agree with w-56 in LANE_HEADER_CLASS, which is 224 pixels at a root font size of 16.
 */
const LANE_HEADER_WIDTH = 224;

/** The current time takes the place of an hour that it would cover. */
const isBesideBadge = (hourMinute: number, nowMinute: number) =>
  nowMinute > hourMinute - 20 && nowMinute < hourMinute + 50;

type SchedulerDayViewProps = SchedulerViewProps & {
  day: string;
  onResizeOrder?: (order: Order, minutes: number) => void;
};

/** One day as a time line for each driver. */
export function SchedulerDayView({ day, lanes, orders, tours, ...props }: SchedulerDayViewProps) {
  const t = useTranslations("fleetScheduler.calendar");
  const { ordersById, reservedOrderIds, timeZone, drivers } = props;
  const nowMs = useNow();

  // The clock is not among the dependencies, so a tick does not filter and lay out everything
  // again.
  const { rows, hours, isEmpty } = useMemo(() => {
    const dayTours = tours.filter((tour) => isTourOfDay(tour, ordersById, day, timeZone));
    // Drops orders without a span, and reserved ones, which are shown with their tour and would
    // otherwise appear twice.
    const dayOrders = orders.filter((order) => {
      const span = orderSpan(order);
      return span && !reservedOrderIds.has(order.id) && overlapsDay(toDaySpan(span, day, timeZone));
    });
    const spans = [
      ...dayTours.map((tour) => schedulerTourSpan(tour, ordersById, day, timeZone)),
      ...dayOrders.flatMap((order) => orderSpan(order) ?? []),
    ]
      .map((span) => toDaySpan(span, day, timeZone))
      .filter(overlapsDay);
    return {
      rows: laneContents(lanes, dayOrders, dayTours, drivers),
      hours: visibleHours(spans),
      isEmpty: spans.length === 0,
    };
  }, [tours, orders, ordersById, reservedOrderIds, day, timeZone, lanes, drivers]);

  const minute = minuteOfDay(new Date(nowMs), day, timeZone);
  const isToday = minute >= 0 && minute < 1440;
  // Both ends count: with hours from 6 to 20, the minutes 360 to 1200 are visible. Otherwise
  // nowMinute and nowShare stay undefined, and no badge is drawn.
  const isNowVisible = isToday && minute >= hours.startHour * 60 && minute <= hours.endHour * 60;
  const nowMinute = isNowVisible ? minute : undefined;
  const nowShare = nowMinute === undefined ? undefined : shareOfMinute(nowMinute, hours);

  const scroller = useRef<HTMLDivElement>(null);
  const header = useRef<HTMLDivElement>(null);
  const lineWidth = hours.hourCount * HOUR_WIDTH;
  // The least width stands in until the observer has measured the bar.
  const [width, setWidth] = useState(lineWidth);
  useEffect(() => {
    if (!header.current) return;
    const observer = new ResizeObserver(([entry]) => entry && setWidth(entry.contentRect.width));
    observer.observe(header.current);
    return () => observer.disconnect();
  }, []);

  const scrolledDay = useRef("");
  // Runs before the browser paints, so the day does not jump after it is shown. A tick changes
  // nowShare and starts this again, but the check on scrolledDay ends it there and leaves the
  // user's own scrolling alone.
  useLayoutEffect(() => {
    if (scrolledDay.current === day || !scroller.current || !header.current) return;
    scrolledDay.current = day;
    // Measured here, because the width state may still hold its initial value.
    const { offsetWidth } = header.current;
    // Leaves one hour in sight before now: at a share of 0.5, 1064 pixels and 14 hours, 532 - 76 =
    // 456. During the first hour this is negative, hence the lower limit of 0.
    const left = nowShare === undefined ? 0 : nowShare * offsetWidth - offsetWidth / hours.hourCount;
    scroller.current.scrollLeft = Math.max(0, left);
  }, [day, nowShare, hours.hourCount]);

  return (
    // Time runs from left to right in every language, as in charts.
    <div ref={scroller} data-lanes dir="ltr" className="thin-scrollbar h-full overflow-auto bg-trovela-surface">
      <div ref={nextFocusRef} style={{ minWidth: lineWidth + LANE_HEADER_WIDTH }}>
        <div className="sticky top-0 z-20 flex h-9 border-trovela-creme border-b bg-white">
          <div className={LANE_HEADER_CLASS} />
          <div ref={header} className="relative flex-1">
            {Array.from({ length: hours.hourCount }, (_, index) => hours.startHour + index).map((hour, index) => (
              <span
                key={hour}
                className={cn(
                  "absolute top-2.5 ps-1 text-trovela-grey text-xs tabular-nums",
                  nowMinute !== undefined && isBesideBadge(hour * 60, nowMinute) && "invisible",
                )}
                style={{ left: `${(index / hours.hourCount) * 100}%` }}
              >
                {clockOfMinute(hour * 60)}
              </span>
            ))}
            {nowShare !== undefined && (
              <span
                className="absolute top-2 z-10 -translate-x-1/2 rounded-md bg-red-text px-1.5 font-semibold text-white text-xs leading-5 tabular-nums"
                style={{ left: `${nowShare * 100}%` }}
              >
                {formatZonedTime(new Date(nowMs), timeZone)}
              </span>
            )}
          </div>
        </div>
        {rows.map((row, index) => (
          <LaneInSight key={row.lane.id} index={index} label={row.lane.label}>
            <SchedulerDayLane {...props} {...row} day={day} hours={hours} width={width} nowMinute={nowMinute} />
          </LaneInSight>
        ))}
        {isEmpty && <p className="sticky start-0 w-fit p-6 text-sm text-trovela-grey">{t("emptyDay")}</p>}
      </div>
    </div>
  );
}
