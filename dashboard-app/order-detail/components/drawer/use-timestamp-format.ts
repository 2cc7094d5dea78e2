import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { useCallback } from "react";
import { useDateFormats } from "#app/runtime";

/** Writes moments as day and time; what is not known as nothing. */
export function useTimestampFormat(): (time: Timestamp | undefined) => string {
  const { moment } = useDateFormats();
  return useCallback((time) => (time ? moment(timestampDate(time)) : ""), [moment]);
}
