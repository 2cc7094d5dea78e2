import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { useCallback } from "react";
import { DISPLAY_TIME_ZONE } from "#app/runtime";
import { useLocale } from "#ui/environment";

/** Writes moments as day and time; what is not known as nothing. */
export function useTimestampFormat(): (time: Timestamp | undefined) => string {
  const locale = useLocale();
  return useCallback(
    (time) =>
      time
        ? timestampDate(time).toLocaleString(locale, {
            timeZone: DISPLAY_TIME_ZONE,
            dateStyle: "medium",
            timeStyle: "short",
            hourCycle: "h23",
          })
        : "",
    [locale],
  );
}
