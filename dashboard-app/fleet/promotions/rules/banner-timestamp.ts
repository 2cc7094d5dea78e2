/*
 * Turns dates, date strings and protobuf timestamps into readable text, with a dash for what
 * cannot be read.
 */
import { dateFormats } from "#app/runtime";

type TimestampRecord = { seconds?: bigint | number; nanos?: number; toDate?: () => Date };

function dateOf(value: unknown): Date | undefined {
  if (value instanceof Date) return value;
  if (typeof value === "string") return new Date(value);
  if (typeof value !== "object" || value === null) return undefined;
  const { seconds, nanos, toDate } = value as TimestampRecord;
  // Taking the method out of the object lost its receiver, so it is passed again.
  if (typeof toDate === "function") return toDate.call(value);
  if (seconds === undefined && nanos === undefined) return undefined;
  // Seconds may be a bigint, hence Number(). Nanoseconds are cut to whole milliseconds:
  // 999_999_999 gives 999.
  return new Date(Number(seconds ?? 0) * 1000 + Math.floor((nanos ?? 0) / 1_000_000));
}

/** When a photo was sent, for people to read. */
export function formatBannerTimestamp(value: unknown, locale = "en"): string {
  const date = dateOf(value);
  if (!date || Number.isNaN(date.getTime())) return "-";
  return dateFormats(locale).moment(date);
}
