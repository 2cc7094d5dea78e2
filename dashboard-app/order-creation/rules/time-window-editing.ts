import {
  formatZonedDateKey,
  formatZonedLocalDateTime,
  parseSoftHardTimeWindow,
  platformDate,
  type TimeWindowInput,
} from "#app/runtime";
import { TimeWindowType } from "#sdk/gen/orders/v1/order_pb";

/** A stop is served at a point in time, or between a start and an end of which one may be open. */
export type TimeWindowMode = "point" | "window";
export type TimeWindowSide = "start" | "end";

export const DEFAULT_SLOT_MINUTES = 60;

const MINUTE_MS = 60_000;

export function defaultTimeWindow(
  start: Date,
  timeZone: string,
  mode: TimeWindowMode = "window",
  slotMinutes = DEFAULT_SLOT_MINUTES,
): TimeWindowInput {
  const startText = formatZonedLocalDateTime(start, timeZone);
  const end = mode === "point" ? startText : laterBy(start, slotMinutes * MINUTE_MS, timeZone);
  return { start: startText, end, timeZone, windowType: TimeWindowType.HARD };
}

export function timeWindowMode({ start, end }: TimeWindowInput): TimeWindowMode {
  return start && start === end ? "point" : "window";
}

export function isTimeWindowValid(window: TimeWindowInput, mode: TimeWindowMode): boolean {
  return parseSoftHardTimeWindow(window) !== null && (mode === "point" || window.start !== window.end);
}

type DraftOptions = {
  defaultStart: Date;
  timeZone: string;
  defaultMode?: TimeWindowMode;
  /** The fleet plans with windows only; a stored point becomes one. */
  windowOnly?: boolean;
  slotMinutes?: number;
};

/** What the editor of a stop's time window begins with. */
export function timeWindowDraft(
  value: TimeWindowInput | undefined,
  { defaultStart, timeZone, defaultMode = "window", windowOnly = false, slotMinutes }: DraftOptions,
): { window: TimeWindowInput; mode: TimeWindowMode } {
  const mode = windowOnly ? "window" : value ? timeWindowMode(value) : defaultMode;
  if (!value) return { window: defaultTimeWindow(defaultStart, timeZone, mode, slotMinutes), mode };
  if (!windowOnly || timeWindowMode(value) === "window") return { window: value, mode };
  const start = parseSide(value, "start") ?? defaultStart;
  return { window: defaultTimeWindow(start, value.timeZone, "window", slotMinutes), mode };
}

/** The day that a side without a value takes its date from. */
export function timeWindowBaseDate({ start, end, timeZone }: TimeWindowInput, now = platformDate()): string {
  return datePart(start) || datePart(end) || formatZonedDateKey(now, timeZone);
}

export type TimeWindowEdit = {
  mode: TimeWindowMode;
  slotMinutes?: number;
  /**
   * The window before the user began to type. A half-typed time makes a window invalid, so that its length can no longer be
   * read from it.
   */
  lastValid?: TimeWindowInput;
  now?: Date;
};

/** Changes the time of one side. A side of a window that is emptied is open. */
export function setTimeWindowTime(
  window: TimeWindowInput,
  side: TimeWindowSide,
  time: string,
  edit: TimeWindowEdit,
): TimeWindowInput {
  if (edit.mode === "window" && !time) return { ...window, [side]: undefined };
  const date = datePart(window[side]) || timeWindowBaseDate(window, edit.now);
  return writeSide(window, side, `${date}T${time}`, edit);
}

export function setTimeWindowDate(
  window: TimeWindowInput,
  side: TimeWindowSide,
  date: string,
  edit: TimeWindowEdit,
): TimeWindowInput {
  return writeSide(window, side, `${date}T${window[side]?.split("T")[1] ?? ""}`, edit);
}

export function switchTimeWindowMode(
  window: TimeWindowInput,
  mode: TimeWindowMode,
  slotMinutes = DEFAULT_SLOT_MINUTES,
): TimeWindowInput {
  if (mode === "point") {
    const point = window.start ?? window.end;
    return { ...window, start: point, end: point };
  }
  const start = parseSide(window, "start");
  return start ? { ...window, end: laterBy(start, slotMinutes * MINUTE_MS, window.timeZone) } : window;
}

/** Whether an order's stops need time windows, beyond the one time at which the pickup begins. */
export function hasTimeWindowedStops(forced: boolean, stops: readonly { timeWindow?: TimeWindowInput }[]): boolean {
  return (
    forced ||
    stops.some(({ timeWindow }, index) => timeWindow && (index > 0 || timeWindowMode(timeWindow) === "window"))
  );
}

function writeSide(
  window: TimeWindowInput,
  side: TimeWindowSide,
  text: string,
  { mode, slotMinutes = DEFAULT_SLOT_MINUTES, lastValid = window }: TimeWindowEdit,
): TimeWindowInput {
  if (mode === "point") return { ...window, start: text, end: text };
  const moved = { ...window, [side]: text };
  if (side === "end" || !window.start || !window.end) return moved;
  // The end keeps its distance when the start moves.
  const start = parseSide(moved, "start");
  return start ? { ...moved, end: laterBy(start, windowLength(lastValid, slotMinutes), window.timeZone) } : moved;
}

function windowLength(window: TimeWindowInput, slotMinutes: number): number {
  const start = parseSide(window, "start");
  const end = parseSide(window, "end");
  return start && end && end > start ? end.getTime() - start.getTime() : slotMinutes * MINUTE_MS;
}

function parseSide({ timeZone, windowType, ...sides }: TimeWindowInput, side: TimeWindowSide): Date | undefined {
  return parseSoftHardTimeWindow({ [side]: sides[side], timeZone, windowType })?.[side];
}

function laterBy(start: Date, lengthMs: number, timeZone: string): string {
  return formatZonedLocalDateTime(new Date(start.getTime() + lengthMs), timeZone);
}

function datePart(text: string | undefined): string | undefined {
  return text?.split("T")[0];
}
