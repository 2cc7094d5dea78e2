/*
 * Measures in whole minutes how far an arrival lies outside its time window, negative when early,
 * and judges that against a tolerance.
 */
import { create } from "@bufbuild/protobuf";
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import type { TimeWindow } from "#sdk/gen/common/v1/types_pb";
import { type WaypointArrival, WaypointArrivalPunctuality, WaypointArrivalSchema } from "#sdk/gen/orders/v1/order_pb";

/** An arrival against its time window. A few minutes outside still count as on time. */
export function evaluateArrival(arrivedAt: Timestamp, window: TimeWindow, toleranceMinutes: number): WaypointArrival {
  const minutesAfter = (edge?: Timestamp) =>
    edge ? Math.round((timestampMs(arrivedAt) - timestampMs(edge)) / 60_000) : 0;
  const early = window.start ? Math.min(0, minutesAfter(window.start)) : 0;
  const late = window.end ? Math.max(0, minutesAfter(window.end)) : 0;
  // Zero inside the window or at a missing edge. For a window from 10:00 to 12:00 and a tolerance
  // of 15, 12:20 gives 20 and LATE, while 09:50 gives -10, which is kept although it counts as
  // ON_TIME.
  const deviationMinutes = late || early;
  const isOnTime = Math.abs(deviationMinutes) <= toleranceMinutes;
  const { ON_TIME, EARLY, LATE } = WaypointArrivalPunctuality;
  return create(WaypointArrivalSchema, {
    punctuality: isOnTime ? ON_TIME : deviationMinutes < 0 ? EARLY : LATE,
    arrivedAt,
    deviationMinutes,
    toleranceMinutes,
  });
}
