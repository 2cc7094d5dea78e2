/*
 * Puts the schedule of a lot into words and counts the days on which it runs. Text and count are
 * separate paths over the same recurrence rule, and each fills in the start day where the rule
 * names none, so a change to that fallback has to be made in both. The count turns dates into
 * consecutive day numbers, builds a test for a single day and tries it on the days of the window.
 * The wording is returned as text keys with values, or null where there is nothing to say.
 */
import { RecurrenceFrequency, type RecurrenceRule } from "#sdk/gen/orders/v1/recurrence_pb";
import { TenderDemandPeriod, type TenderSchedule } from "#sdk/gen/orders/v1/tender_pb";
import { type CalendarDate, dateOfDayNumber, dayNumber, formatCalendarDate, isValidDate } from "./calendar-date";
import type { TenderText } from "./tender-text";

const demandPeriods = {
  [TenderDemandPeriod.WEEK]: "week",
  [TenderDemandPeriod.MONTH]: "month",
  [TenderDemandPeriod.YEAR]: "year",
} as const;

/** The word for the time in which on-demand runs are counted. */
export const demandPeriodKey = (period: TenderDemandPeriod): "week" | "month" | "year" | undefined =>
  period === TenderDemandPeriod.UNSPECIFIED ? undefined : demandPeriods[period];

/** 5 January 2026 was a Monday. */
const weekdayName = (weekday: number, locale: string, style: "long" | "short" = "long") =>
  new Intl.DateTimeFormat(locale, { weekday: style, timeZone: "UTC" }).format(Date.UTC(2026, 0, 4 + weekday));

/**
 * Keeps the English ordinal category by position, so that the plural rules are not built anew for
 * a position already seen.
 */
const positionWords: Record<string, Intl.LDMLPluralRule> = {};

/** "first", "1." or "last", as the language puts it before a weekday. */
function positionText(position: number, locale: string, last: string): string {
  if (position === -1) return last;
  if (!locale.startsWith("en")) return `${position}.`;
  positionWords[position] ??= new Intl.PluralRules("en", { type: "ordinal" }).select(position);
  const endings: Partial<Record<Intl.LDMLPluralRule, string>> = { one: "st", two: "nd", few: "rd" };
  // 2 has the category `two` and gives "2nd"; 4 and 11 fall under `other`, which has no entry, and
  // give "4th" and "11th".
  return `${position}${endings[positionWords[position]] ?? "th"}`;
}

/** On which days runs are driven. */
export function tenderScheduleLine(
  { frequency, interval: every, weekdays, monthDay, monthWeekday, monthWeekdayPosition }: RecurrenceRule,
  startsOn: string,
  { locale, last }: { locale: string; last: string },
): TenderText | null {
  // An interval of 0 is read as 1; `recurrenceMatcher` does the same, so text and count agree.
  const interval = Math.max(1, every);
  switch (frequency) {
    case RecurrenceFrequency.DAILY:
      return { key: "schedule.daily", values: { interval, startsOn } };
    case RecurrenceFrequency.WEEKLY: {
      // Up to two weekdays are written out, as in "Monday and Thursday"; from three on, names and
      // list are shortened.
      const isLong = weekdays.length > 2;
      const names = weekdays.map((day) => weekdayName(day, locale, isLong ? "short" : "long"));
      const days = new Intl.ListFormat(locale, { style: isLong ? "narrow" : "long" }).format(names);
      return { key: "schedule.weekly", values: { interval, days, startsOn } };
    }
    case RecurrenceFrequency.MONTHLY: {
      // The weekday wording needs both a position and a weekday; if either is 0, the line names
      // the day of the month.
      if (monthWeekdayPosition === 0 || monthWeekday === 0) {
        return { key: "schedule.monthlyOnDay", values: { interval, day: monthDay, startsOn } };
      }
      const position = positionText(monthWeekdayPosition, locale, last);
      const weekday = weekdayName(monthWeekday, locale);
      return { key: "schedule.monthlyOnWeekday", values: { interval, position, weekday, startsOn } };
    }
    default:
      return null;
  }
}

export type ScheduleTexts = {
  locale: string;
  /** The word for the last weekday of a month. */
  last: string;
  periodName: (period: "week" | "month" | "year") => string;
};

export type ScheduleSummary = { line: TenderText; period: TenderText | null; holidays: TenderText | null };

/** When recurring work is driven, in up to three texts. */
export function tenderScheduleSummary(
  { startsOn: start, endsOn: end, shape }: Pick<TenderSchedule, "startsOn" | "endsOn" | "shape">,
  texts: ScheduleTexts,
): ScheduleSummary | null {
  const { locale } = texts;
  const startsOn = isValidDate(start) ? formatCalendarDate(start, locale) : undefined;
  const endsOn = isValidDate(end) ? formatCalendarDate(end, locale) : undefined;
  const period = ((): TenderText | null => {
    // An end date alone gives no period text.
    if (!startsOn) return null;
    return endsOn
      ? { key: "schedule.periodRange", values: { startsOn, endsOn } }
      : { key: "schedule.periodFrom", values: { startsOn } };
  })();

  if (shape.case === "onDemand") {
    const { period: within, minCount: min, maxCount: max, noticeHours } = shape.value;
    const name = demandPeriodKey(within);
    // Without a known period the counts would have nothing to refer to, so the whole summary is
    // dropped, dates included.
    if (!name) return null;
    const values = { min, max, period: texts.periodName(name), noticeHours };
    return { line: { key: "schedule.onDemand", values }, period, holidays: null };
  }
  // Fixed work needs a valid start, since the line names it and missing days are taken from it.
  // On-demand work above does without one.
  if (shape.case !== "fixed" || !isValidDate(start) || !startsOn) return null;
  const line = tenderScheduleLine(onNamedDays(shape.value, start), startsOn, texts);
  if (!line) return null;
  // Removes a leading prefix of two capital letters and a hyphen, so "DE-BY" becomes "BY"; if
  // nothing is left, no holiday text is given.
  const region = shape.value.holidayRegion.trim().replace(/^[A-Z]{2}-/, "");
  return { line, period, holidays: region ? { key: "schedule.holidays", values: { region } } : null };
}

/** A rule that names no day repeats on that of its start. */
const onNamedDays = (rule: RecurrenceRule, start: CalendarDate): RecurrenceRule => ({
  ...rule,
  weekdays: rule.weekdays.length > 0 ? rule.weekdays : [isoWeekdayOf(dayNumber(start))],
  monthDay: rule.monthDay || start.day,
});

/** Day 0 was a Thursday. */
const isoWeekdayOf = (day: number) => ((((day + 3) % 7) + 7) % 7) + 1;
/**
 * The offset of 3 lets weeks begin on Monday: day 3, a Sunday, is in week 0 and day 4 in week 1.
 * Rounding down keeps this right for negative day numbers too.
 */
const weekOf = (day: number) => Math.floor((day + 3) / 7);
/**
 * Numbers months without a break across years: December 2025 is 24311 and January 2026 is 24312,
 * so differences can be checked against an interval.
 */
const monthOf = (day: number) => {
  const { year, month } = dateOfDayNumber(day);
  return year * 12 + month - 1;
};

/** Tells on which days something repeats, counted from its first day. */
export function recurrenceMatcher(rule: RecurrenceRule, start: number): ((day: number) => boolean) | null {
  const interval = Math.max(1, rule.interval);
  switch (rule.frequency) {
    case RecurrenceFrequency.DAILY:
      return (day) => (day - start) % interval === 0;
    case RecurrenceFrequency.WEEKLY: {
      const weekdays = rule.weekdays.length > 0 ? rule.weekdays : [isoWeekdayOf(start)];
      // Calendar weeks are counted, not spans of seven days from the start. With a start on a
      // Thursday and an interval of 2, the Monday four days later lies in the next week and is
      // skipped.
      return (day) => weekdays.includes(isoWeekdayOf(day)) && (weekOf(day) - weekOf(start)) % interval === 0;
    }
    case RecurrenceFrequency.MONTHLY: {
      const { monthWeekday, monthWeekdayPosition: position } = rule;
      const isOnDay = (day: number) => {
        const { day: dayOfMonth } = dateOfDayNumber(day);
        // A month that lacks the day has no run: 31 never matches in April.
        if (position === 0) return dayOfMonth === (rule.monthDay || dateOfDayNumber(start).day);
        if (isoWeekdayOf(day) !== monthWeekday) return false;
        // A weekday is the last of its kind when seven days later it is already another month.
        // Otherwise days 1 to 7 are position 1, days 8 to 14 position 2, and so on.
        return position === -1 ? monthOf(day + 7) !== monthOf(day) : Math.ceil(dayOfMonth / 7) === position;
      };
      return (day) => (monthOf(day) - monthOf(start)) % interval === 0 && isOnDay(day);
    }
    default:
      return null;
  }
}

/** The days on which a schedule is counted: until its end, or its first year. */
export function countRuns(
  { startsOn, endsOn }: Pick<TenderSchedule, "startsOn" | "endsOn">,
  rule: RecurrenceRule,
): { occurrences: number; days: number } | null {
  if (!isValidDate(startsOn)) return null;
  const start = dayNumber(startsOn);
  const matches = recurrenceMatcher(rule, start);
  if (!matches) return null;
  // Both ends are included, which is why 1 is taken off: a schedule without an end covers 365
  // days, one with an end at most `MAX_DAYS`.
  const end = isValidDate(endsOn) ? Math.min(dayNumber(endsOn), start + MAX_DAYS - 1) : start + 364;
  let occurrences = 0;
  for (let day = start; day <= end; day++) if (matches(day)) occurrences++;
  // An end before the start gives 0 runs in 0 days instead of a negative length. That differs from
  // null, which means that the schedule could not be counted.
  return { occurrences, days: Math.max(0, end - start + 1) };
}

/** Longer contracts repeat what their first years are like. */
const MAX_DAYS = 3_660;
