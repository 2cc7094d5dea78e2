import { DISPLAY_TIME_ZONE } from "./display-time-zone";
import { platformDate } from "./platform-clock";

/** What stands in for a missing or unknown zone. */
export const DEFAULT_TIME_ZONE = DISPLAY_TIME_ZONE;

/** What the calendar and the clock on a wall of some zone show; months count from 1. */
export type ZonedDateParts = {
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
  second: number;
};

const DAY_MS = 86_400_000;
const LOCAL_DATE_TIME = /^(\d{4})-(\d{2})-(\d{2})T(\d{2}):(\d{2})$/;

const knownZones = new Map<string, boolean>();
const wallClocks = new Map<string, Intl.DateTimeFormat>();

export function isValidTimeZone(zone: string | null | undefined): zone is string {
  const name = zone?.trim();
  if (!name) return false;
  let valid = knownZones.get(name);
  if (valid === undefined) {
    try {
      new Intl.DateTimeFormat("en", { timeZone: name }).format(0);
      valid = true;
    } catch {
      valid = false;
    }
    knownZones.set(name, valid);
  }
  return valid;
}

export function resolveTimeZone(zone: string | null | undefined, fallback: string = DEFAULT_TIME_ZONE): string {
  if (isValidTimeZone(zone)) return zone.trim();
  return isValidTimeZone(fallback) ? fallback.trim() : DEFAULT_TIME_ZONE;
}

export function zonedDateParts(instant: Date, zone: string | null | undefined): ZonedDateParts {
  const resolved = resolveTimeZone(zone);
  let wallClock = wallClocks.get(resolved);
  if (!wallClock) {
    wallClock = new Intl.DateTimeFormat("en-CA", {
      timeZone: resolved,
      year: "numeric",
      month: "2-digit",
      day: "2-digit",
      hour: "2-digit",
      minute: "2-digit",
      second: "2-digit",
      hourCycle: "h23",
    });
    wallClocks.set(resolved, wallClock);
  }
  const parts = wallClock.formatToParts(instant);
  const read = (type: Intl.DateTimeFormatPartTypes) => Number(parts.find((part) => part.type === type)?.value ?? 0);
  return {
    year: read("year"),
    month: read("month"),
    day: read("day"),
    // Some platforms write midnight as 24.
    hour: read("hour") % 24,
    minute: read("minute"),
    second: read("second"),
  };
}

const pad = (value: number, length = 2) => String(value).padStart(length, "0");

/** The date as "2024-05-01". */
export function formatDateParts({ year, month, day }: Pick<ZonedDateParts, "year" | "month" | "day">): string {
  return `${pad(year, 4)}-${pad(month)}-${pad(day)}`;
}

/** The day that a calendar on this device shows, as "2024-05-01"; `dateKeyToLocalNoon` leads back. */
export function localDateKey(date: Date): string {
  return formatDateParts({ year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() });
}

/** Minutes since midnight as a clock shows them: 485 are "08:05". */
export function clockOfMinute(minute: number): string {
  return `${pad(Math.floor(minute / 60))}:${pad(minute % 60)}`;
}

/** The day of an instant in a zone, as "2024-05-01". */
export function formatZonedDateKey(instant: Date, zone: string | null | undefined): string {
  return formatDateParts(zonedDateParts(instant, zone));
}

/** The time of an instant in a zone, as "09:05". */
export function formatZonedTime(instant: Date, zone: string | null | undefined): string {
  const { hour, minute } = zonedDateParts(instant, zone);
  return `${pad(hour)}:${pad(minute)}`;
}

/** Date and time of an instant in a zone, as date and time fields hold them: "2024-05-01T09:05". */
export function formatZonedLocalDateTime(instant: Date, zone: string | null | undefined): string {
  return `${formatZonedDateKey(instant, zone)}T${formatZonedTime(instant, zone)}`;
}

/** A day as calendars on screen want it: noon of the viewer's own clock, where no change of clocks can move the day. */
export function dateKeyToLocalNoon(dateKey: string): Date {
  const [year = 0, month = 1, day = 1] = dateKey.slice(0, 10).split("-").map(Number);
  return new Date(year, month - 1, day, 12);
}

export function zonedCalendarDay(instant: Date, zone: string | null | undefined): Date {
  return dateKeyToLocalNoon(formatZonedDateKey(instant, zone));
}

/** How far the clocks of a zone are ahead of UTC at an instant. */
export function zoneOffsetMs(instant: Date, zone: string | null | undefined): number {
  const { year, month, day, hour, minute, second } = zonedDateParts(instant, zone);
  const wholeSeconds = Math.floor(instant.getTime() / 1000) * 1000;
  return Date.UTC(year, month - 1, day, hour, minute, second) - wholeSeconds;
}

/**
 * The instant at which the clocks of a zone show a text such as "2024-05-01T14:30"; null for what no calendar shows. A time
 * that is skipped in spring moves forward by the skipped hour, one that comes twice in autumn means the first.
 */
export function zonedLocalToUtc(text: string, zone: string | null | undefined): Date | null {
  const trimmed = text.trim();
  const [, year, month, day, hour, minute] = (LOCAL_DATE_TIME.exec(trimmed) ?? []).map(Number);
  if (year === undefined || month === undefined) return null;
  const naive = Date.UTC(year, month - 1, day, hour, minute);
  if (Number.isNaN(naive) || new Date(naive).toISOString().slice(0, 16) !== trimmed) return null;

  const before = zoneOffsetMs(new Date(naive - DAY_MS), zone);
  const after = zoneOffsetMs(new Date(naive + DAY_MS), zone);
  for (const offset of [Math.max(before, after), Math.min(before, after)]) {
    const candidate = new Date(naive - offset);
    if (zoneOffsetMs(candidate, zone) === offset) return candidate;
  }
  return new Date(naive - before);
}

export function zonedDateAndTimeToUtc(dateKey: string, time: string, zone: string | null | undefined): Date | null {
  return zonedLocalToUtc(`${dateKey}T${time}`, zone);
}

/** A text that is no day comes back as it is. */
export function addDaysToDateKey(dateKey: string, days: number): string {
  const [year, month, day] = dateKey.split("-").map(Number);
  if (!year || !month || !day) return dateKey;
  const moved = new Date(Date.UTC(year, month - 1, day + days));
  return formatDateParts({ year: moved.getUTCFullYear(), month: moved.getUTCMonth() + 1, day: moved.getUTCDate() });
}

export const todayDateKey = (zone: string | null | undefined): string => formatZonedDateKey(platformDate(), zone);

/** First instant of a day in a zone and first instant of the next; 23 or 25 hours apart when the clocks change. */
export function zonedDayRange(dateKey: string, zone: string | null | undefined): { start: Date; end: Date } | null {
  const start = zonedLocalToUtc(`${dateKey}T00:00`, zone);
  const end = start && zonedLocalToUtc(`${addDaysToDateKey(dateKey, 1)}T00:00`, zone);
  return start && end && { start, end };
}
