/** A literal text, or a text of the catalog below `aiAgent`. */
export type AgentPhrase = string | { key: string; params?: Record<string, string | number> };

const DATE = /^\d{4}-\d{2}-\d{2}$/;
const TIME = /^(?:[01]\d|2[0-3]):[0-5]\d$/;

/** A day, with its time where one is given, as it was written: no zone is brought in. */
export function formatAgentDateTime(
  date: string | null | undefined,
  time: string | null | undefined,
  locale: string,
): string | undefined {
  const day = date?.trim() ?? "";
  const instant = new Date(`${day}T00:00:00Z`);
  // A day such as 30 February would become one of March.
  const isDay = DATE.test(day) && !Number.isNaN(instant.getTime()) && instant.toISOString().startsWith(day);
  if (!isDay) return undefined;
  const clock = time?.trim() ?? "";
  const hasTime = TIME.test(clock);
  return new Intl.DateTimeFormat(locale, {
    timeZone: "UTC",
    day: "2-digit",
    month: "short",
    ...(hasTime && { hour: "2-digit", minute: "2-digit", hourCycle: "h23" }),
  }).format(hasTime ? new Date(`${day}T${clock}:00Z`) : instant);
}

const ZONE = "Europe/Berlin";

/** An instant on the clocks of the dispatch board; a local date and time stays as it was written. */
export function formatAgentInstant(value: unknown, locale: string): string | undefined {
  if (typeof value !== "string") return undefined;
  const [, date, time] = /^(\d{4}-\d{2}-\d{2})(?:T(\d{2}:\d{2}))?$/.exec(value.trim()) ?? [];
  if (date) return formatAgentDateTime(date, time, locale);
  const instant = new Date(value);
  if (Number.isNaN(instant.getTime())) return undefined;
  return new Intl.DateTimeFormat(locale, {
    timeZone: ZONE,
    day: "2-digit",
    month: "short",
    hour: "2-digit",
    minute: "2-digit",
    hourCycle: "h23",
  }).format(instant);
}
