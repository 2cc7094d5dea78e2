/*
 * Turns time windows into the short texts that people read. `describeTimeWindow` makes all the
 * choices: day word or date, year or none, zone name or none, and whether the window is a point,
 * open on one side or has two sides. The range and line formatters only join its parts. The
 * variants for stored orders and edited inputs read their entry first and pass on null when it
 * holds no usable window. All `Intl` formatters come from one cache shared by the module.
 */
import type { OrderWaypointTimeWindow } from "#sdk/gen/orders/v1/order_pb";
import { joinWords } from "#sdk/locale";
import { platformDate } from "./platform-clock";
import { parseSoftHardTimeWindow, readOrderTimeWindow, type TimeWindow, type TimeWindowInput } from "./time-window";
import { addDaysToDateKey, formatZonedDateKey, zonedDateParts } from "./zoned-time";

const LABEL_KEYS = ["after", "before", "today", "tomorrow", "yesterday"] as const;
const EXTENDED_LABEL_KEYS = [...LABEL_KEYS, "asap", "completed"] as const;

export type TimeWindowLabels = Record<(typeof LABEL_KEYS)[number], string>;
export type ExtendedTimeWindowLabels = Record<(typeof EXTENDED_LABEL_KEYS)[number], string>;

type TimeWindowTranslator = (key: (typeof EXTENDED_LABEL_KEYS)[number]) => string;

/** The words that labels need, from a translator of the `timeWindows` texts. */
export function timeWindowLabels(t: TimeWindowTranslator): TimeWindowLabels {
  return Object.fromEntries(LABEL_KEYS.map((key) => [key, t(key)])) as TimeWindowLabels;
}

export function extendedTimeWindowLabels(t: TimeWindowTranslator): ExtendedTimeWindowLabels {
  return Object.fromEntries(EXTENDED_LABEL_KEYS.map((key) => [key, t(key)])) as ExtendedTimeWindowLabels;
}

export type TimeWindowLabelOptions = {
  labels: TimeWindowLabels;
  /** A label names its zone only to viewers who live in another one. */
  viewerTimeZone?: string;
  /**
   * Decides which day is today and which year goes without saying.
   */
  now?: Date;
};

/**
 * `first` is ready to show, while a window keeps its parts separate because one line and two lines
 * join them differently.
 */
export type TimeWindowDescription =
  | { kind: "point" | "open"; first: string; zone?: string }
  | { kind: "window"; firstDate: string; startTime: string; lastDate: string; endTime: string; zone?: string };

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Making a format takes longer than using it, so each is made once. */
export function dateTimeFormat(locale: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  // The text depends on the order of the options: the same ones written in another order make a
  // second entry, which costs a little memory but gives the same format.
  const key = `${locale}|${JSON.stringify(options)}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, options);
    formatters.set(key, formatter);
  }
  return formatter;
}

/**
 * Where the system cannot tell its zone the result is undefined, and labels then name no zone
 * unless the caller gives the viewer's.
 */
function systemTimeZone(): string | undefined {
  try {
    return new Intl.DateTimeFormat().resolvedOptions().timeZone || undefined;
  } catch {
    return undefined;
  }
}

export function describeTimeWindow(
  { start, end }: TimeWindow,
  locale: string,
  zone: string,
  { labels, viewerTimeZone = systemTimeZone(), now = platformDate() }: TimeWindowLabelOptions,
): TimeWindowDescription {
  // The only side of an open window, the end of a closed one.
  const last = end ?? start;
  if (!last) throw new Error("A time window needs a start or an end");

  // Today is the day in the window's zone, not the viewer's: at 23:30 UTC on 30 December it is
  // already the 31st in Berlin.
  const today = formatZonedDateKey(now, zone);
  const thisYear = zonedDateParts(now, zone).year;
  // One side outside the current year puts the year on both dates. In mid-December 2024, a window
  // from 28 December to 2 January shows 2024 and 2025.
  const otherYear = [start, end].some((side) => side && zonedDateParts(side, zone).year !== thisYear);
  const dateFormat = dateTimeFormat(locale, {
    timeZone: zone,
    day: "numeric",
    month: "short",
    ...(otherYear && { year: "numeric" }),
  });
  const timeFormat = dateTimeFormat(locale, { timeZone: zone, hour: "2-digit", minute: "2-digit", hourCycle: "h23" });
  // Keyed by calendar day, so an instant is matched by its date in the zone and not by its
  // distance in hours from `now`.
  const dayNames = new Map([
    [today, labels.today],
    [addDaysToDateKey(today, 1), labels.tomorrow],
    [addDaysToDateKey(today, -1), labels.yesterday],
  ]);
  const dateOf = (instant: Date) => dayNames.get(formatZonedDateKey(instant, zone)) ?? dateFormat.format(instant);
  const timeOf = (instant: Date) => timeFormat.format(instant);

  // Zone ids are compared as text, so two ids with the same clock count as different. The name is
  // taken at `last` because it changes with the season; a window across a clock change carries
  // only the name that holds at its end.
  const zoneName =
    viewerTimeZone && viewerTimeZone !== zone
      ? dateTimeFormat(locale, { timeZone: zone, timeZoneName: "short" })
          .formatToParts(last)
          .find((part) => part.type === "timeZoneName")?.value
      : undefined;

  // A lone start reads as "after", a lone end as "before".
  if (!start || !end) {
    const side = start ? labels.after : labels.before;
    return { kind: "open", first: joinWords([dateOf(last), `${side} ${timeOf(last)}`]), zone: zoneName };
  }
  // Compares the time values, since two `Date` objects are never equal by `===`.
  if (start.getTime() === end.getTime()) {
    return { kind: "point", first: joinWords([dateOf(start), timeOf(start)]), zone: zoneName };
  }
  return {
    kind: "window",
    firstDate: dateOf(start),
    startTime: timeOf(start),
    lastDate: dateOf(end),
    endTime: timeOf(end),
    zone: zoneName,
  };
}

const withZone = (label: string, zone: string | undefined) => (zone ? `${label} ${zone}` : label);

export function formatTimeWindowRange(
  window: TimeWindow,
  locale: string,
  zone: string,
  options: TimeWindowLabelOptions,
): string {
  const described = describeTimeWindow(window, locale, zone, options);
  if (described.kind !== "window") return withZone(described.first, described.zone);
  const { firstDate, startTime, lastDate, endTime } = described;
  // Equal texts mean the same day, because the year is shown as soon as a side lies outside the
  // current one. The day is then written once, as in "Today, 08:00–10:00".
  const range =
    firstDate === lastDate
      ? joinWords([firstDate, `${startTime}–${endTime}`])
      : `${joinWords([firstDate, startTime])} – ${joinWords([lastDate, endTime])}`;
  return withZone(range, described.zone);
}

/** The same label for narrow places: start and end on lines of their own. */
export function formatTimeWindowLines(
  window: TimeWindow,
  locale: string,
  zone: string,
  options: TimeWindowLabelOptions,
): string[] {
  const described = describeTimeWindow(window, locale, zone, options);
  if (described.kind !== "window") return [withZone(described.first, described.zone)];
  const { firstDate, startTime, lastDate, endTime } = described;
  const end = firstDate === lastDate ? `– ${endTime}` : `– ${joinWords([lastDate, endTime])}`;
  // The zone goes on the last line only and holds for both.
  return [joinWords([firstDate, startTime]), withZone(end, described.zone)];
}

export function formatOrderTimeWindow(
  entry: Pick<OrderWaypointTimeWindow, "timeWindow"> | undefined,
  locale: string,
  zone: string,
  options: TimeWindowLabelOptions,
): string | null {
  const window = readOrderTimeWindow(entry);
  // Null from the reader is passed on, for the caller to show whatever stands for no window.
  return window && formatTimeWindowRange(window, locale, zone, options);
}

/** The label of a window that is still being edited, on the clocks of its own zone. */
export function formatTimeWindowInput(
  input: TimeWindowInput,
  locale: string,
  options: TimeWindowLabelOptions,
): string | null {
  // Input that does not parse, such as an end before the start, gives null instead of an error, so
  // a half-filled form can be labelled at any time.
  const window = parseSoftHardTimeWindow(input);
  return window && formatTimeWindowRange(window, locale, input.timeZone, options);
}

export function formatTimeWindowInputLines(
  input: TimeWindowInput,
  locale: string,
  options: TimeWindowLabelOptions,
): string[] | null {
  // Null here too, not an empty list, when the input does not parse.
  const window = parseSoftHardTimeWindow(input);
  return window && formatTimeWindowLines(window, locale, input.timeZone, options);
}
