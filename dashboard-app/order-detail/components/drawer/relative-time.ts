import { platformDate } from "#app/runtime";

const STEPS = [
  ["day", 86_400],
  ["hour", 3_600],
  ["minute", 60],
] as const;

/** "5 min. ago", "1 day ago"; "now" below a minute. "Yesterday" would be a day, not a length of time. */
export function relativeTime(moment: Date, locale: string, now = platformDate()): string {
  const seconds = Math.max(0, (now.getTime() - moment.getTime()) / 1000);
  const step = STEPS.find(([, length]) => seconds >= length);
  const format = new Intl.RelativeTimeFormat(locale, { numeric: step ? "always" : "auto", style: "short" });
  return step ? format.format(-Math.floor(seconds / step[1]), step[0]) : format.format(0, "second");
}
