import { format, isValid, parseISO } from "date-fns";

/** The limits of a date field, as days such as "2026-03-01". Both belong to what is allowed. */
export type DateLimits = { min?: string | undefined; max?: string | undefined };

/** Reads a day such as "2026-03-01"; anything else is no day. */
export function parseDay(text: string | undefined): Date | undefined {
  if (!text || !/^\d{4}-\d{2}-\d{2}$/.test(text)) return undefined;
  const day = parseISO(text);
  return isValid(day) ? day : undefined;
}

export function dayText(day: Date): string {
  return format(day, "yyyy-MM-dd");
}

/** Days as text stand in the order of the calendar. */
export function isOutsideLimits(day: string, { min, max }: DateLimits): boolean {
  return Boolean((min && day < min) || (max && day > max));
}

export type DateProblem =
  { key: "required" } | { key: "between"; min: Date; max: Date } | { key: "notBefore" | "notAfter"; date: Date };

/** What keeps a date from being submitted. */
export function dateProblem(value: string, limits: DateLimits & { required: boolean }): DateProblem | undefined {
  if (!parseDay(value)) return limits.required || value ? { key: "required" } : undefined;
  if (!isOutsideLimits(value, limits)) return undefined;
  const min = parseDay(limits.min);
  const max = parseDay(limits.max);
  if (min && max) return { key: "between", min, max };
  if (min) return { key: "notBefore", date: min };
  if (max) return { key: "notAfter", date: max };
  return undefined;
}

/** The day that it is in a zone, as calendars want it: noon of this computer's own clock. */
export const todayIn = (timeZone: string | undefined): Date =>
  new Date(`${new Intl.DateTimeFormat("en-CA", { timeZone }).format()}T12:00`);

/** The month a calendar opens on: that of the value, else a suggested one within the limits. */
export function firstShownMonth(
  { value, defaultMonth, min, max }: DateLimits & { value: string; defaultMonth?: string | undefined },
  today: Date,
): Date {
  const chosen = parseDay(value);
  if (chosen) return chosen;
  const suggested = parseDay(defaultMonth) ?? today;
  const earliest = parseDay(min);
  const latest = parseDay(max);
  if (earliest && suggested < earliest) return earliest;
  if (latest && suggested > latest) return latest;
  return suggested;
}
