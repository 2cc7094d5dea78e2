/*
 * Shows several days side by side, with the lanes as rows below a sticky line of day buttons. It
 * first narrows the orders and tours to the days shown, lets laneContents spread them over the
 * lanes, and gives each resulting row to a SchedulerWeekLane, which sorts them into its day cells.
 * The day buttons and the overflow buttons in the cells both lead to onOpenDay.
 */
import { useMemo } from "react";
import { formatZonedDateKey, todayDateKey } from "#app/runtime";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { laneContents } from "../rules/lane-contents";
import { scheduledStart } from "../rules/scheduled-order";
import { isTourOfDay } from "../rules/scheduled-tour";
import { utcNoon } from "../rules/scheduler-time";
import { LaneInSight } from "./lane-in-sight";
import { DAY_COLUMN_CLASS, LANE_HEADER_CLASS, type SchedulerViewProps } from "./scheduler-view";
import { SchedulerWeekLane } from "./scheduler-week-lane";

type SchedulerWeekViewProps = SchedulerViewProps & { days: readonly string[]; onOpenDay: (day: string) => void };

/** A week as a grid: a row for each driver, a column for each day. */
export function SchedulerWeekView({ days, lanes, orders, tours, onOpenDay, ...props }: SchedulerWeekViewProps) {
  const { ordersById, reservedOrderIds, timeZone, drivers } = props;
  const locale = useLocale();
  const today = todayDateKey(timeZone);
  // A drag renders this view again through its props, but drag is not among the dependencies, so
  // the rows are not worked out anew while an order is being moved about.
  const rows = useMemo(() => {
    // Orders that belong to a tour are left out, because the tour's entry stands for them and they
    // would appear twice.
    const weekOrders = orders.filter((order) => {
      const start = scheduledStart(order);
      return start && !reservedOrderIds.has(order.id) && days.includes(formatZonedDateKey(start, timeZone));
    });
    // One matching day is enough to keep a tour, and it is kept once; the cells ask again for
    // their own day.
    const weekTours = tours.filter((tour) => days.some((day) => isTourOfDay(tour, ordersById, day, timeZone)));
    return laneContents(lanes, weekOrders, weekTours, drivers);
  }, [orders, tours, ordersById, reservedOrderIds, days, timeZone, lanes, drivers]);
  // A day key has no zone of its own. It is turned into an instant by utcNoon and read in UTC as
  // well, since the viewer's zone could shift the name to a neighbouring day.
  const weekday = new Intl.DateTimeFormat(locale, { weekday: "short", timeZone: "UTC" });

  return (
    <div data-lanes className="thin-scrollbar h-full overflow-auto bg-trovela-surface">
      <div ref={nextFocusRef} className="min-w-fit">
        <div className="sticky top-0 z-20 flex border-trovela-creme border-b bg-white">
          <div className={LANE_HEADER_CLASS} />
          {days.map((day) => (
            <div key={day} className={DAY_COLUMN_CLASS}>
              <button
                type="button"
                aria-current={day === today ? "date" : undefined}
                onClick={() => onOpenDay(day)}
                className="flex h-10 w-full items-center justify-center gap-1.5 text-sm text-trovela-grey outline-none hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
              >
                {weekday.format(utcNoon(day))}
                <span
                  className={cn(
                    "flex size-7 items-center justify-center rounded-full font-semibold text-trovela-navy tabular-nums",
                    day === today && "bg-trovela-navy text-white",
                  )}
                >
                  {Number(day.slice(-2))}
                </span>
              </button>
            </div>
          ))}
        </div>
        {rows.map((row, index) => (
          <LaneInSight key={row.lane.id} index={index} label={row.lane.label}>
            <SchedulerWeekLane {...props} {...row} days={days} today={today} onOpenDay={onOpenDay} />
          </LaneInSight>
        ))}
      </div>
    </div>
  );
}
