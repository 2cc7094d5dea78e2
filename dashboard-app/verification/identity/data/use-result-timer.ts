import { useEffect, useEffectEvent } from "react";

const READ_INTERVAL_MS = 10_000;
const MAX_READS = 30;

type ResultTimer = { isOutstanding: boolean; onRead: () => void; onGiveUp: () => void };

/** Looks for the result of a check as long as one is outstanding, for five minutes at most. */
export function useResultTimer({ isOutstanding, onRead, onGiveUp }: ResultTimer): void {
  const read = useEffectEvent(onRead);
  const giveUp = useEffectEvent(onGiveUp);
  useEffect(() => {
    if (!isOutstanding) return;
    let readCount = 0;
    const timer = setInterval(() => {
      if (readCount < MAX_READS) {
        readCount += 1;
        read();
      } else {
        clearInterval(timer);
        giveUp();
      }
    }, READ_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isOutstanding]);
}
