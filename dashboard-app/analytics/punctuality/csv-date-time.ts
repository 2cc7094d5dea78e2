import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { formatZonedDateKey, formatZonedTime } from "#app/runtime";

/** "2025-03-10 07:05", which spreadsheet programs read as a time in every language. */
export function csvDateTime(time: Timestamp | undefined, timezone: string): string {
  if (!time) return "";
  const date = timestampDate(time);
  return `${formatZonedDateKey(date, timezone)} ${formatZonedTime(date, timezone)}`;
}
