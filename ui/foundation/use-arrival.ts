import { type RefObject, useEffect, useRef } from "react";

/**
 * For pages that show one step after the other. The element with the ref takes the focus when `step` changes, and the page
 * begins at its top: else the keyboard would start again in the header, and a long step leave the next one scrolled.
 */
export function useArrival(step: string | undefined): RefObject<HTMLDivElement | null> {
  const place = useRef<HTMLDivElement>(null);
  const shown = useRef(step);
  useEffect(() => {
    if (shown.current === step) return;
    shown.current = step;
    window.scrollTo(0, 0);
    place.current?.focus({ preventScroll: true });
  }, [step]);
  return place;
}
