import { timestampDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { plannedPickup } from "#app/orders";
import { findWaypointTimeWindow, fromProtoDate, readOrderTimeWindow, zonedDateAndTimeToUtc } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour, TourStop } from "#sdk/gen/orders/v1/tour_pb";
import { MINUTE_MS, overlapsDay, type TimeSpan, toDaySpan, utcNoon } from "./scheduler-time";

const LAST_STOP_MS = 30 * MINUTE_MS;
const UNPLANNED_MS = 60 * MINUTE_MS;

/** When a stop is to be served, as far as its tour or its order knows. */
export function plannedStopTime(stop: TourStop, order: Order | undefined): Date | undefined {
  if (stop.plannedArrival) return timestampDate(stop.plannedArrival);
  const index = stop.waypoint?.index;
  if (!order || index === undefined) return undefined;
  const window =
    index === 0 ? plannedPickup(order) : readOrderTimeWindow(findWaypointTimeWindow(order.waypointTimeWindows, index));
  return window?.start ?? window?.end;
}

export function schedulerTourSpan(
  tour: Pick<Tour, "id" | "shiftWindow" | "stops" | "timeZone">,
  ordersById: ReadonlyMap<string, Order>,
  day: string,
  timeZone: string,
): TimeSpan {
  const { start, end } = tour.shiftWindow ?? {};
  if (start && end) return { id: tour.id, startMs: timestampMs(start), endMs: timestampMs(end) };
  const times = tour.stops.flatMap((stop) => plannedStopTime(stop, ordersById.get(stop.orderId))?.getTime() ?? []);
  if (times.length > 0) return { id: tour.id, startMs: Math.min(...times), endMs: Math.max(...times) + LAST_STOP_MS };
  const startMs = (zonedDateAndTimeToUtc(day, "08:00", tour.timeZone || timeZone) ?? utcNoon(day)).getTime();
  return { id: tour.id, startMs, endMs: startMs + UNPLANNED_MS };
}

/** A night shift belongs to both of its days. */
export function isTourOfDay(
  tour: Tour,
  ordersById: ReadonlyMap<string, Order>,
  day: string,
  timeZone: string,
): boolean {
  if (fromProtoDate(tour.planningDate) === day) return true;
  if (!tour.shiftWindow?.start || !tour.shiftWindow.end) return false;
  return overlapsDay(toDaySpan(schedulerTourSpan(tour, ordersById, day, timeZone), day, timeZone));
}

/** How far along the tour a stop lies, in per cent; never so near the edge that its number is cut off. */
export function stopMarkerShare(time: Date | undefined, span: TimeSpan, index: number, count: number): number {
  const share = time
    ? (time.getTime() - span.startMs) / Math.max(1, span.endMs - span.startMs)
    : (index + 1) / (count + 1);
  return Math.min(96, Math.max(4, share * 100));
}
