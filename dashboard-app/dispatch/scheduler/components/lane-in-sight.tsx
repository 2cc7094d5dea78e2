import { type ReactNode, useEffect, useRef, useState } from "react";

/** So many lanes are there at once, as many as a window shows. */
const FIRST_LANES = 16;
/** How far below the window a lane begins to be drawn. */
const MARGIN_PX = 400;

type LaneInSightProps = { index: number; label: string; children: ReactNode };

/**
 * A lane that is drawn when it comes near the window. From then on it stays: an order may be on its way from there, or to it.
 */
export function LaneInSight({ index, label, children }: LaneInSightProps) {
  const place = useRef<HTMLElement>(null);
  const [isDrawn, setDrawn] = useState(index < FIRST_LANES);
  useEffect(() => {
    const element = place.current;
    if (isDrawn || !element) return;
    const observer = new IntersectionObserver(
      (entries) => entries.some((entry) => entry.isIntersecting) && setDrawn(true),
      {
        root: element.closest("[data-lanes]"),
        rootMargin: `${MARGIN_PX}px`,
      },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, [isDrawn]);
  return isDrawn ? children : <section ref={place} aria-label={label} className="h-13 border-trovela-creme border-b" />;
}
