import { useCallback, useEffect, useRef, useState } from "react";
import { nextFocusRef } from "#ui/overlays";

/** A shorter table is simply there. */
const MAX_PLAIN_ROWS = 60;
/** Rows come and go by so many, and so many more stand above and below those in sight. */
const STEP = 10;

/**
 * Which rows of a long table to draw: those in sight, and some around them. Without a height it draws all, and also while
 * they are cards, which are as high as their texts.
 */
export function useRowsInSight(count: number, rowHeight: number | undefined) {
  const body = useRef<HTMLTableSectionElement>(null);
  const bodyRef = useCallback((element: HTMLTableSectionElement) => {
    body.current = element;
    return nextFocusRef(element);
  }, []);
  const [first, setFirst] = useState(0);
  const [last, setLast] = useState(MAX_PLAIN_ROWS);
  const [areCards, setAreCards] = useState(false);
  const isLong = rowHeight !== undefined && count > MAX_PLAIN_ROWS;

  useEffect(() => {
    if (!isLong) return;
    const look = () => {
      if (!body.current) return;
      setAreCards(getComputedStyle(body.current).display === "block");
      const { top } = body.current.getBoundingClientRect();
      const stepHeight = STEP * rowHeight;
      const firstStep = Math.min(Math.floor(-top / stepHeight), Math.floor(count / STEP));
      setFirst(Math.max(0, firstStep - 1) * STEP);
      setLast(Math.max(1, Math.ceil((window.innerHeight - top) / stepHeight) + 1) * STEP);
    };
    look();
    // Whatever scrolls: a part of the page on large screens, the page itself on phones.
    window.addEventListener("scroll", look, { capture: true, passive: true });
    window.addEventListener("resize", look);
    return () => {
      window.removeEventListener("scroll", look, { capture: true });
      window.removeEventListener("resize", look);
    };
  }, [isLong, rowHeight, count]);

  if (!isLong || areCards) return { bodyRef, isLong: false, start: 0, end: count, above: 0, below: 0 };
  const end = Math.min(last, count);
  const start = Math.min(first, end);
  return { bodyRef, isLong, start, end, above: start * rowHeight, below: (count - end) * rowHeight };
}
