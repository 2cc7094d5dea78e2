/*
 * Walks forward one day at a time from the rule's start and yields each day that isOn accepts.
 * Days are produced on demand, so a caller may stop early.
 */
import { RecurrenceFrequency, type RecurrenceRule } from "#sdk/gen/orders/v1/recurrence_pb";
import { addDays, dayKey, daysBetween, weekdayOf } from "./days";

/**
 * Ends the walk for rules that have no end or never match.
 */
const LONGEST_SEARCH_DAYS = 3 * 366;

const monthsBetween = (from: string, to: string) =>
  (Number(to.slice(0, 4)) - Number(from.slice(0, 4))) * 12 + Number(to.slice(5, 7)) - Number(from.slice(5, 7));

function isOn(rule: RecurrenceRule, start: string, key: string): boolean {
  // An interval of 0 counts as 1, since a remainder by 0 would never equal 0.
  const interval = Math.max(1, rule.interval);
  const weekday = weekdayOf(key);
  if (rule.frequency === RecurrenceFrequency.DAILY) return daysBetween(start, key) % interval === 0;
  if (rule.frequency === RecurrenceFrequency.WEEKLY) {
    // Both days move back to their Monday, so a Wednesday start and the following Monday are one
    // week apart.
    const weeks = daysBetween(addDays(start, 1 - weekdayOf(start)), addDays(key, 1 - weekday)) / 7;
    return weeks % interval === 0 && rule.weekdays.includes(weekday);
  }
  if (monthsBetween(start, key) % interval !== 0) return false;
  const day = Number(key.slice(8));
  // Day 31 skips shorter months.
  if (rule.monthDay) return day === rule.monthDay;
  if (weekday !== rule.monthWeekday) return false;
  const isLast = addDays(key, 7).slice(0, 7) !== key.slice(0, 7);
  // The 15th gives 3, the third such weekday.
  return rule.monthWeekdayPosition === -1 ? isLast : Math.ceil(day / 7) === rule.monthWeekdayPosition;
}

/** The days on which a rule falls, public holidays among them, from its first day on. */
export function* occurrencesOf(rule: RecurrenceRule): Generator<string> {
  const start = dayKey(rule.startsOn);
  const end = rule.end.case === "endsOn" ? dayKey(rule.end.value) : undefined;
  const limit = rule.end.case === "occurrenceCount" ? rule.end.value : Number.POSITIVE_INFINITY;
  let count = 0;
  for (let offset = 0; offset < LONGEST_SEARCH_DAYS && count < limit; offset += 1) {
    const key = addDays(start, offset);
    // The end day itself still counts.
    if (end && key > end) return;
    if (!isOn(rule, start, key)) continue;
    count += 1;
    yield key;
  }
}
