import { useMemo } from "react";
import { useLocale } from "#ui/environment";
import { DISPLAY_TIME_ZONE } from "./display-time-zone";
import { dateTimeFormat } from "./time-window-labels";

/** The forms in which dates and times are shown. A zone is named where a record has its own. */
export function dateFormats(locale: string, timeZone: string = DISPLAY_TIME_ZONE) {
  const as = (options: Intl.DateTimeFormatOptions) => (instant: Date) =>
    dateTimeFormat(locale, { timeZone, ...options }).format(instant);
  return {
    /** "9:05 AM", in German "09:05". */
    time: as({ timeStyle: "short" }),
    /** "09:05" in every language. */
    clock: as({ hour: "2-digit", minute: "2-digit", hourCycle: "h23" }),
    /** "Jan 3", in German "3. Jan.". */
    day: as({ day: "numeric", month: "short" }),
    /** "Jan 3, 2027", in German "03.01.2027". */
    date: as({ dateStyle: "medium" }),
    /** "Jan 3, 2027, 9:05 AM", in German "03.01.2027, 09:05". */
    moment: as({ dateStyle: "medium", timeStyle: "short" }),
  };
}

/** The same in the user's language. */
export function useDateFormats(timeZone?: string) {
  const locale = useLocale();
  return useMemo(() => dateFormats(locale, timeZone), [locale, timeZone]);
}
