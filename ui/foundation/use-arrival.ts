import { type RefObject, useEffect, useRef } from "react";

/**
 * For steps that take each other's place. The element with the ref takes the focus and comes into view when `step` changes:
 * else the keyboard would start again in the header, and a long step leave the next one scrolled.
 */
export function useArrival<Place extends HTMLElement = HTMLDivElement>(
  step: string | undefined,
): RefObject<Place | null> {
  const place = useRef<Place>(null);
  const shown = useRef(step);
  useEffect(() => {
    if (shown.current === step) return;
    shown.current = step;
    place.current?.scrollIntoView({ block: "start" });
    place.current?.focus({ preventScroll: true });
  }, [step]);
  return place;
}
