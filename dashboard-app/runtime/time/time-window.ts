import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { TimeWindowSchema } from "#sdk/gen/common/v1/types_pb";
import {
  type OrderWaypointTimeWindow,
  TimeWindowType,
  type WaypointTimeWindowInput,
  WaypointTimeWindowInputSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { platformDate } from "./platform-clock";
import { formatZonedLocalDateTime, isValidTimeZone, zonedDateAndTimeToUtc } from "./zoned-time";

/** When a stop wants to be served, as the user edits it: times on the clocks of a zone. */
export type TimeWindowInput = {
  start?: string;
  end?: string;
  timeZone: string;
  windowType: TimeWindowType;
};

/** The same as instants; a window may be open on one side. */
export type TimeWindow = { start?: Date; end?: Date };

/** Slot lengths that a fleet can choose. */
export const TIME_WINDOW_STEP_MINUTES: readonly number[] = Object.freeze([15, 30, 60]);

export function normalizeTimeWindowStep(minutes: number): number {
  return TIME_WINDOW_STEP_MINUTES.includes(minutes) ? minutes : 60;
}

/** A stop carries a window that no calendar knows, or that ends before it begins. */
export class InvalidTimeWindowError extends Error {
  override name = "InvalidTimeWindowError";
  constructor() {
    super("invalid_time_window");
  }
}

/** Whether a window has a side at all and does not end before it begins; both at once mean a point in time. */
export function isTimeWindowOrdered({ start, end }: TimeWindow): boolean {
  const sides = [start, end].filter((side) => side !== undefined);
  if (sides.length === 0 || sides.some((side) => Number.isNaN(side.getTime()))) return false;
  return !start || !end || end >= start;
}

export function parseSoftHardTimeWindow(input: TimeWindowInput): TimeWindow | null {
  const isKnownType = input.windowType === TimeWindowType.SOFT || input.windowType === TimeWindowType.HARD;
  if (!isKnownType || !isValidTimeZone(input.timeZone)) return null;
  const window: TimeWindow = {};
  for (const side of ["start", "end"] as const) {
    const text = input[side];
    if (text === undefined) continue;
    const [date, time, ...rest] = text.split("T");
    const instant = date && time && rest.length === 0 ? zonedDateAndTimeToUtc(date, time, input.timeZone) : null;
    if (!instant) return null;
    window[side] = instant;
  }
  return isTimeWindowOrdered(window) ? window : null;
}

/** The windows of a route's stops as orders carry them. Stops without one count in the numbering. */
export function toWaypointTimeWindows(stops: readonly { timeWindow?: TimeWindowInput }[]): WaypointTimeWindowInput[] {
  return stops.flatMap(({ timeWindow }, waypointIndex) => {
    if (!timeWindow) return [];
    const window = parseSoftHardTimeWindow(timeWindow);
    if (!window) throw new InvalidTimeWindowError();
    return create(WaypointTimeWindowInputSchema, {
      waypointIndex,
      timeWindow: create(TimeWindowSchema, {
        start: window.start && timestampFromDate(window.start),
        end: window.end && timestampFromDate(window.end),
      }),
      windowType: timeWindow.windowType,
    });
  });
}

export function findWaypointTimeWindow(
  entries: readonly OrderWaypointTimeWindow[] | undefined,
  stopIndex: number,
): OrderWaypointTimeWindow | undefined {
  return entries?.find((entry) => entry.waypoint?.index === stopIndex);
}

export function readOrderTimeWindow(entry: Pick<OrderWaypointTimeWindow, "timeWindow"> | undefined): TimeWindow | null {
  if (!entry?.timeWindow) return null;
  const { start, end } = entry.timeWindow;
  const window = { start: start && timestampDate(start), end: end && timestampDate(end) };
  return isTimeWindowOrdered(window) ? window : null;
}

/** A stored window, ready to be edited in a zone. */
export function toTimeWindowInput(
  entry: Pick<OrderWaypointTimeWindow, "timeWindow" | "windowType"> | undefined,
  zone: string,
): TimeWindowInput | undefined {
  const window = readOrderTimeWindow(entry);
  if (!entry || !window) return undefined;
  return {
    start: window.start && formatZonedLocalDateTime(window.start, zone),
    end: window.end && formatZonedLocalDateTime(window.end, zone),
    timeZone: zone,
    windowType: entry.windowType === TimeWindowType.SOFT ? TimeWindowType.SOFT : TimeWindowType.HARD,
  };
}

export function timeWindowInputsEqual(a: TimeWindowInput | undefined, b: TimeWindowInput | undefined): boolean {
  if (!a || !b) return a === b;
  return (
    (a.start ?? "") === (b.start ?? "") &&
    (a.end ?? "") === (b.end ?? "") &&
    a.timeZone === b.timeZone &&
    a.windowType === b.windowType
  );
}

export function timeWindowDeadline({ start, end }: TimeWindow): Date | undefined {
  return end ?? start;
}

export function isTimeWindowPast(window: TimeWindow, now: Date = platformDate()): boolean {
  const deadline = timeWindowDeadline(window);
  return deadline !== undefined && now > deadline;
}
