/*
 * Builds formatters bound to one time zone and the current locale.
 */
import { useMemo } from "react";
import { formatZonedDateKey, platformDate } from "#app/runtime";
import { useLocale } from "#ui/environment";

/** Times and days of a tour, as the clocks of its zone show them. */
export function useTourDateFormatters(timeZone: string) {
  const locale = useLocale();
  return useMemo(() => {
    // The Intl formatter is built once per set of options, and the function it returns reuses it.
    const format = (options: Intl.DateTimeFormatOptions) => {
      const formatter = new Intl.DateTimeFormat(locale, { timeZone, ...options });
      return (date: Date) => formatter.format(date);
    };
    return {
      time: format({ hour: "2-digit", minute: "2-digit", hourCycle: "h23" }),
      day: format({ weekday: "short", day: "2-digit", month: "2-digit" }),
      date: format({ dateStyle: "medium" }),
      // Both dates become day keys of the tour's zone: 23:30 UTC is already tomorrow where clocks
      // run two hours ahead.
      isToday: (date: Date) => formatZonedDateKey(date, timeZone) === formatZonedDateKey(platformDate(), timeZone),
    };
  }, [locale, timeZone]);
}
