import { joinWords } from "#sdk/locale";

/** A day such as "2026-03-31" at noon, where no zone can move it to another day. */
export function noonOf(dateKey: string): Date {
  const [year = 0, month = 0, day = 0] = dateKey.split("-").map((part) => Number(part) || 0);
  return new Date(Date.UTC(year || 1970, (month || 1) - 1, day || 1, 12));
}

/** 1 for Monday to 7 for Sunday. */
export const isoWeekday = (dateKey: string): number => noonOf(dateKey).getUTCDay() || 7;

/** "Mon" */
export function shortWeekdayName(weekday: number, locale: string): string {
  // The first of January 2024 was a Monday.
  const day = new Date(Date.UTC(2024, 0, weekday, 12));
  return new Intl.DateTimeFormat(locale, { weekday: "short", timeZone: "UTC" }).format(day).replace(/\.$/, "");
}

/** "Mon–Wed, Fri" */
export function weekdayListText(weekdays: readonly number[], locale: string): string {
  const days = [...new Set(weekdays)].filter((day) => day >= 1 && day <= 7).sort((a, b) => a - b);
  const runs: number[][] = [];
  for (const day of days) {
    const run = runs.at(-1);
    if (run?.at(-1) === day - 1) run.push(day);
    else runs.push([day]);
  }
  const nameOf = (day = 1) => shortWeekdayName(day, locale);
  return joinWords(
    runs.flatMap((run) => (run.length > 2 ? `${nameOf(run[0])}–${nameOf(run.at(-1))}` : run.map(nameOf))),
  );
}
