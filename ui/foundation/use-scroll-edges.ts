import { type RefObject, useEffect, useState } from "react";

/**
 * Whether a row that scrolls sideways has more to show on either side, and the mask that fades it out there. `content` is what
 * stands in it.
 */
export function useScrollEdges(row: RefObject<HTMLElement | null>, content: unknown) {
  const [canScrollLeft, setCanScrollLeft] = useState(false);
  const [canScrollRight, setCanScrollRight] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other cards make the row longer or shorter.
  useEffect(() => {
    const element = row.current;
    if (!element) return;
    const measure = () => {
      const { scrollLeft, scrollWidth, clientWidth } = element;
      // From right to left the browser counts down from zero.
      const hiddenLeft =
        getComputedStyle(element).direction === "rtl" ? scrollLeft + scrollWidth - clientWidth : scrollLeft;
      setCanScrollLeft(hiddenLeft > 8);
      setCanScrollRight(hiddenLeft + clientWidth < scrollWidth - 1);
    };
    measure();
    element.addEventListener("scroll", measure, { passive: true });
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => {
      element.removeEventListener("scroll", measure);
      observer.disconnect();
    };
  }, [row, content]);

  return { canScrollLeft, canScrollRight, mask: edgeMask(canScrollLeft, canScrollRight) };
}

function edgeMask(fadesLeft: boolean, fadesRight: boolean): string {
  if (!fadesLeft && !fadesRight) return "none";
  return `linear-gradient(to right, ${fadesLeft ? "transparent" : "black"}, black 56px, black calc(100% - 56px), ${fadesRight ? "transparent" : "black"})`;
}
