import { DISPLAY_TIME_ZONE } from "#app/runtime";

function formatTime(
  time: string | Date | null | undefined,
  locale: string,
  options: Intl.DateTimeFormatOptions,
): string | null {
  const date = new Date(time ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return null;
  return new Intl.DateTimeFormat(locale, { ...options, timeZone: DISPLAY_TIME_ZONE }).format(date);
}

/** When somebody was last active; nothing when that is not known. */
export const formatLastActivity = (time: string | null | undefined, locale: string): string =>
  formatTime(time, locale, { dateStyle: "medium", timeStyle: "short" }) ?? "";

/** When an invitation was sent or ends. */
export const formatInvitationTime = (time: string | Date | null | undefined, locale: string): string =>
  formatTime(time, locale, {
    year: "numeric",
    month: "short",
    day: "2-digit",
    hour: "2-digit",
    minute: "2-digit",
  }) ?? "—";
