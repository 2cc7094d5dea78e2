import {
  addDaysToDateKey,
  DISPLAY_TIME_ZONE,
  dateFormats,
  dateTimeFormat,
  formatZonedDateKey,
  localDateKey,
  platformDate,
  zonedDateParts,
} from "#app/runtime";

const DAY_MS = 86_400_000;
const WEEK_MS = 7 * DAY_MS;

/** The same day by the device's clock. */
export const isSameLocalDay = (one: Date, other: Date): boolean => localDateKey(one) === localDateKey(other);

const isDayBefore = (date: Date, now: Date) => localDateKey(date) === addDaysToDateKey(localDateKey(now), -1);

/** When a message was written, below its bubble. */
export function formatChatMessageTime(
  date: Date,
  locale: string,
  { yesterday = "Yesterday" }: { yesterday?: string } = {},
  now: Date = platformDate(),
): string {
  if (isSameLocalDay(date, now)) return dateFormats(locale, deviceTimeZone()).clock(date);
  if (isDayBefore(date, now)) return yesterday;
  if (now.getTime() - date.getTime() < WEEK_MS) return date.toLocaleDateString(locale, { weekday: "short" });
  return date.toLocaleDateString(locale, { month: "short", day: "numeric" });
}

/** The day that begins in a conversation. */
export function formatChatDay(
  date: Date,
  locale: string,
  { today, yesterday }: { today: string; yesterday: string },
  now: Date = platformDate(),
): string {
  if (isSameLocalDay(date, now)) return today;
  if (isDayBefore(date, now)) return yesterday;
  const isThisYear = localDateKey(date).slice(0, 4) === localDateKey(now).slice(0, 4);
  const year = isThisYear ? {} : ({ year: "numeric" } as const);
  return date.toLocaleDateString(locale, { weekday: "long", day: "numeric", month: "long", ...year });
}

/**
 * When an order is picked up, by the clocks that its drawer and lists follow: "Today, 14:30", or another day with its time.
 * Nothing for a text that is no time.
 */
export function formatChatDayTime(text: string, locale: string, today: string, now: Date = platformDate()): string {
  const date = new Date(text);
  if (!text.trim() || Number.isNaN(date.getTime())) return "";
  const isToday = formatZonedDateKey(date, DISPLAY_TIME_ZONE) === formatZonedDateKey(now, DISPLAY_TIME_ZONE);
  const day = { timeZone: DISPLAY_TIME_ZONE, weekday: "short", day: "numeric", month: "short" } as const;
  return `${isToday ? today : dateTimeFormat(locale, day).format(date)}, ${dateFormats(locale).clock(date)}`;
}

/** Bubbles tell the time by the device's clock; lists of conversations have to agree with them. */
export const deviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

/** When something last happened in a conversation, for lists. */
export function formatConversationTime(
  date: Date | undefined,
  locale: string,
  { yesterday }: { yesterday: string },
  now: Date,
  timeZone: string,
): string {
  if (!date || Number.isNaN(date.getTime())) return "";
  const dayIndex = (instant: Date) => Date.parse(`${formatZonedDateKey(instant, timeZone)}T00:00:00Z`) / DAY_MS;
  const days = dayIndex(now) - dayIndex(date);
  if (days <= 0) return dateFormats(locale, timeZone).clock(date);
  if (days === 1) return yesterday;
  if (days <= 6) return date.toLocaleDateString(locale, { timeZone, weekday: "short" });
  const isThisYear = zonedDateParts(now, timeZone).year === zonedDateParts(date, timeZone).year;
  return isThisYear
    ? date.toLocaleDateString(locale, { timeZone, day: "numeric", month: "short" })
    : date.toLocaleDateString(locale, { timeZone, day: "2-digit", month: "2-digit", year: "numeric" });
}
