import { useRef } from "react";

const AFTER_TAKING_MS = 1_000;

/** Tells whether an order was taken a moment ago: what has slid under the pointer since then was not meant. */
export function useJustTaken() {
  const takenAt = useRef(Number.NEGATIVE_INFINITY);
  return {
    isJustTaken: () => performance.now() - takenAt.current < AFTER_TAKING_MS,
    markTaken: () => {
      takenAt.current = performance.now();
    },
  };
}
