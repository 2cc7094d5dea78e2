import {
  addDaysToDateKey,
  clockOfMinute,
  formatZonedDateKey,
  type TimeWindow,
  zonedDateAndTimeToUtc,
  zonedDateParts,
} from "#app/runtime";

export const MINUTE_MS = 60_000;
const DAY_MINUTES = 1440;
/** Times snap to quarters of an hour, and no block is drawn shorter than one. */
export const STEP_MINUTES = 15;
export const USUAL_DURATION_MINUTES = 60;
const DURATION_PRESETS = [15, 30, 45, 60, 90, 120, 180, 240];

/** The hours that are shown when nothing happens outside them. */
const USUAL_HOURS = { startHour: 6, endHour: 20 };

export type SchedulerMode = "day" | "week";
export type TimeSpan = { id: string; startMs: number; endMs: number };
/** The same in minutes since the midnight that begins the shown day. */
export type DaySpan = { id: string; start: number; end: number };
export type VisibleHours = { startHour: number; endHour: number; hourCount: number };

const dayNumber = (dateKey: string) => Date.parse(`${dateKey}T00:00Z`) / (DAY_MINUTES * MINUTE_MS);

/** What the clocks show, so that a day has 1440 minutes also when they change. */
export function minuteOfDay(instant: Date, day: string, timeZone: string): number {
  const { hour, minute } = zonedDateParts(instant, timeZone);
  const days = dayNumber(formatZonedDateKey(instant, timeZone)) - dayNumber(day);
  return days * DAY_MINUTES + hour * 60 + minute;
}

export function toDaySpan({ id, startMs, endMs }: TimeSpan, day: string, timeZone: string): DaySpan {
  const start = minuteOfDay(new Date(startMs), day, timeZone);
  return { id, start, end: start + Math.max(STEP_MINUTES, Math.round((endMs - startMs) / MINUTE_MS)) };
}

export const overlapsDay = ({ start, end }: DaySpan): boolean => end > 0 && start < DAY_MINUTES;

export function visibleHours(spans: readonly DaySpan[]): VisibleHours {
  const first = Math.min(USUAL_HOURS.startHour, ...spans.map(({ start }) => Math.floor(start / 60)));
  const last = Math.max(USUAL_HOURS.endHour, ...spans.map(({ end }) => Math.ceil(end / 60)));
  const [startHour, endHour] = [Math.max(0, first), Math.min(24, last)];
  return { startHour, endHour, hourCount: Math.max(1, endHour - startHour) };
}

/** Where a minute lies on the time line, from 0 to 1. */
export const shareOfMinute = (minute: number, { startHour, hourCount }: VisibleHours): number =>
  (minute - startHour * 60) / (hourCount * 60);

/** The quarter of an hour at a place on the time line. */
export function minuteAtShare(share: number, { startHour, endHour, hourCount }: VisibleHours): number {
  const minute = Math.round((startHour * 60 + share * hourCount * 60) / STEP_MINUTES) * STEP_MINUTES;
  return Math.min(Math.max(minute, startHour * 60), endHour * 60 - STEP_MINUTES);
}

export const instantOfMinute = (day: string, minute: number, timeZone: string): Date | null =>
  zonedDateAndTimeToUtc(day, clockOfMinute(minute), timeZone);

/** How long an order takes once its end has been pulled somewhere. Near its old end it takes as long as before. */
export function resizedDuration(start: number, wantedEnd: number, latestEnd: number, before: number): number {
  if (Math.abs(wantedEnd - start - before) < STEP_MINUTES / 2) return before;
  const wanted = Math.round((wantedEnd - start) / STEP_MINUTES) * STEP_MINUTES;
  return Math.max(STEP_MINUTES, Math.min(wanted, latestEnd - start));
}

export const durationChoices = (current: number): number[] =>
  [...new Set([...DURATION_PRESETS, current])].sort((a, b) => a - b);

export const isOutsideWindow = (instant: Date, window: TimeWindow | null): boolean =>
  window !== null && ((window.start ? instant < window.start : false) || (window.end ? instant > window.end : false));

/** The days that are shown around a day; weeks begin on Monday. */
export function schedulerDays(mode: SchedulerMode, anchor: string): string[] {
  if (mode === "day") return [anchor];
  const weekday = (new Date(`${anchor}T00:00Z`).getUTCDay() + 6) % 7;
  return Array.from({ length: 7 }, (_, index) => addDaysToDateKey(anchor, index - weekday));
}

/** A day as formatters that speak UTC want it. */
export const utcNoon = (day: string): Date => new Date(`${day}T12:00Z`);

export function formatSchedulerRangeTitle(
  mode: SchedulerMode,
  days: readonly string[],
  locale: string,
  today: string,
): string {
  const [first = today] = days;
  const format = new Intl.DateTimeFormat(locale, {
    timeZone: "UTC",
    day: "numeric",
    month: "long",
    ...(mode === "day" && { weekday: "long" }),
    ...(first.slice(0, 4) !== today.slice(0, 4) && { year: "numeric" }),
  });
  return mode === "day"
    ? format.format(utcNoon(first))
    : format.formatRange(utcNoon(first), utcNoon(days.at(-1) ?? first));
}
