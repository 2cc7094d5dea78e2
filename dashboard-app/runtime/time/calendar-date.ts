import type { Date as CalendarDate } from "#sdk/gen/google/type/date_pb";

/** A day such as "2026-03-31" as the platform writes it; missing parts are 0. */
export function toProtoDate(dateKey: string): { year: number; month: number; day: number } {
  const [year = 0, month = 0, day = 0] = dateKey.split("-").map((part) => Number(part) || 0);
  return { year, month, day };
}

/** The way back; empty for no date. */
export function fromProtoDate(date: Pick<CalendarDate, "year" | "month" | "day"> | undefined): string {
  if (!date?.year) return "";
  const pad = (value: number, length: number) => String(value).padStart(length, "0");
  return `${pad(date.year, 4)}-${pad(date.month, 2)}-${pad(date.day, 2)}`;
}
