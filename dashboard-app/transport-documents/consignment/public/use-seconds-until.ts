/*
 * Counts down to a timestamp once a second in React state and stops its own interval when nothing
 * is left.
 */
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { useEffect, useState } from "react";
import { platformNow } from "#app/runtime";

const secondsUntil = (time: Timestamp | undefined) =>
  time ? Math.max(0, Math.ceil((timestampMs(time) - platformNow()) / 1000)) : 0;

/** Whole seconds until a moment; 0 once it has passed. */
export function useSecondsUntil(time: Timestamp | undefined): number {
  const [seconds, setSeconds] = useState(() => secondsUntil(time));
  useEffect(() => {
    const count = () => {
      const left = secondsUntil(time);
      setSeconds(left);
      if (left === 0) clearInterval(timer);
    };
    const timer = setInterval(count, 1000);
    // Must follow the assignment of timer, which count clears at once when the time has already
    // passed. It also shows a new time without waiting a second.
    count();
    return () => clearInterval(timer);
  }, [time]);
  return seconds;
}
