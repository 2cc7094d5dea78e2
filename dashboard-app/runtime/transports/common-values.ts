import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";

/** A moment of the platform as text, or null when there is none that a date can hold. */
export function toIsoTimestamp(timestamp: Timestamp | undefined): string | null {
  if (!timestamp) return null;
  const date = timestampDate(timestamp);
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}

/** Whether a value has fields to look at; lists have, too. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null;
}
