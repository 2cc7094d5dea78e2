/*
 * Turns an order into rows that describe the stops of its route in the reader's language and time
 * zone. buildOrderStopRows first works out the time labels for the whole route, then walks the
 * stops and joins each one's address, people, label, arrival, shipments and activity. Waypoint
 * indexes tie these sources together, with the pickup at 0. Nothing is kept between calls:
 * translations, locale, time zone and the current time all come in through the options.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import {
  extendedTimeWindowLabels,
  formatOrderTimeWindow,
  formatTimeWindowRange,
  formatZonedDateKey,
  type TimeWindowLabelOptions,
} from "#app/runtime";
import type { ContactInfo } from "#sdk/gen/common/v1/types_pb";
import { type Order, type WaypointExecution, WaypointStatus } from "#sdk/gen/orders/v1/order_pb";
import type { useTranslations } from "#ui/environment";
import { type ArrivalPunctuality, punctualityOfStop } from "./arrival-punctuality";
import { formatLatenessDuration } from "./durations";
import { stopShipmentLabel, textOr } from "./external-tms-reference";
import { displayAddress } from "./order-address";
import { isPickupMoved } from "./pickup-window";
import {
  hasLoadingStopActivity,
  intermediateStopActivities,
  isReturnWaypoint,
  type RouteStopType,
  routeStops,
  waypointIdAt,
} from "./route-waypoints";
import { waypointDisplayName, waypointPeople } from "./waypoint-details";

/** A stop of an order's route, ready to be read. */
export type OrderStopRow = {
  address: string;
  type: RouteStopType;
  /**
   * Place in the whole route, where 0 is the pickup and the first intermediate stop is 1.
   */
  waypointIndex: number;
  name?: string;
  contact?: ContactInfo;
  crmAccountName?: string;
  crmPlaceLabel?: string;
  details?: string;
  /** When the stop is wanted; once it is done, when that was. */
  timeWindowLabel?: string;
  arrival?: { label: string; tone: ArrivalPunctuality["tone"]; arrivedAtLabel: string; toleranceMinutes: number };
  externalShipments?: { title: string; numbers: string };
  activityLabel?: string;
};

export type StopRowOptions = {
  timeZone: string;
  /** What drivers have reported from the stops. */
  executions?: readonly WaypointExecution[];
  t: ReturnType<typeof useTranslations<"orderSheet">>;
  tWindow: ReturnType<typeof useTranslations<"timeWindows">>;
  locale: string;
  /**
   * Passed in rather than read from the clock, so that all rows of one call agree on what today
   * is.
   */
  now: Date;
};

export function buildOrderStopRows(order: Order, options: StopRowOptions): OrderStopRow[] {
  const { t } = options;
  // Worked out before the loop because reports and windows are lists over the whole route; each
  // row then picks its own label by index.
  const windowLabels = timeWindowLabelsByStop(order, options);
  return routeStops(order).map(({ type, waypointIndex, location }) => {
    const stopKey = { waypointId: waypointIdAt(order, waypointIndex), waypointIndex };
    // A stop without shipments gets no externalShipments. When the system has no name, the title
    // falls back to a general text for the customer's system.
    const shipments = stopShipmentLabel(order.externalTmsReference, stopKey);
    return {
      address: displayAddress(location?.address),
      type,
      waypointIndex,
      name: waypointDisplayName(order, waypointIndex),
      ...waypointPeople(order, waypointIndex),
      timeWindowLabel: windowLabels.get(waypointIndex),
      arrival: arrivalAt(order, waypointIndex, options),
      externalShipments: shipments && {
        title: t("stopDetails.externalShipments", {
          system: textOr(shipments.system, t("externalTmsCustomer")),
          count: shipments.count,
        }),
        numbers: shipments.numbers,
      },
      activityLabel: activityLabelAt(order, type, waypointIndex, t),
    };
  });
}

/** The route alone, for small places. */
export function currentOrderRouteStops(order: Order): Pick<OrderStopRow, "address" | "name" | "type">[] {
  // Needs no options, since it shows neither times nor translated words. Address and name come
  // from the same helpers as in the full rows, so both views agree.
  return routeStops(order).map(({ type, waypointIndex, location }) => ({
    address: displayAddress(location?.address),
    name: waypointDisplayName(order, waypointIndex),
    type,
  }));
}

function labelOptions({ timeZone, tWindow, now }: StopRowOptions): TimeWindowLabelOptions {
  return { labels: extendedTimeWindowLabels(tWindow), viewerTimeZone: timeZone, now };
}

/**
 * Labels are written in three passes, and a later one overwrites an earlier one: the agreed
 * windows, then the scheduled pickup, then what drivers reported. The order matters, because a
 * finished stop must show its outcome and not its plan. A stop that none of them mentions has no
 * entry.
 */
function timeWindowLabelsByStop(order: Order, options: StopRowOptions): Map<number, string> {
  const { timeZone, locale, t, tWindow, executions = [] } = options;
  const labels = new Map<number, string>();
  for (const entry of order.waypointTimeWindows) {
    const label = formatOrderTimeWindow(entry, locale, timeZone, labelOptions(options));
    // An empty label is not stored, so that the check for the pickup below still finds index 0
    // free.
    if (entry.waypoint && label) labels.set(entry.waypoint.index, label);
  }
  // The scheduled time replaces the pickup's window when that window has no label or the pickup
  // has been moved. With a window on 3 May and a schedule of 4 May, 06:00 UTC, a reader in Berlin
  // sees 08:00 on 4 May.
  if (!labels.has(0) || isPickupMoved(order)) {
    const start = new Date(order.scheduledTime);
    // An empty or unreadable time makes an invalid date instead of an error; the pickup is then
    // wanted as soon as possible.
    const isPlanned = !Number.isNaN(start.getTime());
    labels.set(0, isPlanned ? pointLabel(start, options) : tWindow("asap"));
  }
  for (const { waypoint, status, completedAt } of executions) {
    if (!waypoint) continue;
    // A completed stop without a completion time matches no branch and keeps its planned label. If
    // several reports concern one stop, the last in the list wins.
    if (status === WaypointStatus.COMPLETED && completedAt) {
      labels.set(waypoint.index, `${tWindow("completed")} ${doneLabel(timestampDate(completedAt), options)}`);
    } else if (status === WaypointStatus.FAILED) labels.set(waypoint.index, t("stopDetails.failed"));
    else if (status === WaypointStatus.CANCELLED) labels.set(waypoint.index, t("stopDetails.skipped"));
  }
  return labels;
}

/**
 * Treats a moment as a window that starts and ends at once, which gives it the same wording as
 * real windows, such as "Heute, 08:00".
 */
const pointLabel = (instant: Date, options: StopRowOptions) =>
  formatTimeWindowRange({ start: instant, end: instant }, options.locale, options.timeZone, labelOptions(options));

function doneLabel(instant: Date, { locale, timeZone, now }: StopRowOptions): string {
  const format = (parts: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(locale, { timeZone, ...parts }).format(instant);
  // The h23 cycle keeps a 24-hour clock in every locale and writes midnight as 00.
  const time = format({ hour: "2-digit", minute: "2-digit", hourCycle: "h23" });
  // Days are compared in the reader's zone, not in UTC: 22:30 UTC on 3 May is already 4 May in
  // Berlin.
  const isToday = formatZonedDateKey(instant, timeZone) === formatZonedDateKey(now, timeZone);
  return isToday ? time : `${format({ day: "numeric", month: "short" })}, ${time}`;
}

function arrivalAt(order: Order, waypointIndex: number, options: StopRowOptions): OrderStopRow["arrival"] {
  const arrival = punctualityOfStop(order.waypointTimeWindows, waypointIndex);
  if (!arrival) return undefined;
  const { outcome, tone, arrivedAt, minutesOutside, toleranceMinutes } = arrival;
  const duration = formatLatenessDuration(minutesOutside, options.locale);
  // The outcome is part of the translation key, so each outcome other than "onTime" needs a text
  // under `arrival` that takes a duration.
  return {
    label: outcome === "onTime" ? options.t("arrival.onTime") : options.t(`arrival.${outcome}`, { duration }),
    tone,
    arrivedAtLabel: pointLabel(arrivedAt, options),
    toleranceMinutes,
  };
}

/** Whether a stop loads or unloads is worth a word only on routes that do both. */
function activityLabelAt(
  order: Order,
  type: RouteStopType,
  waypointIndex: number,
  t: StopRowOptions["t"],
): string | undefined {
  if (type === "pickup") return undefined;
  // Must come before the test for the drop-off, or a drop-off that is a return would get no label.
  if (isReturnWaypoint(order, waypointIndex)) return t("stopDetails.return");
  if (type === "dropoff" || !hasLoadingStopActivity(order)) return undefined;
  // The activities count from the first intermediate stop, hence the minus one: waypoint 2 reads
  // entry 1. A stop without an entry counts as unloading.
  return t(`stopDetails.${intermediateStopActivities(order)[waypointIndex - 1] ?? "unload"}`);
}
