import { useEffect, useRef } from "react";

/**
 * For the element of a section whose menu may stand above it: where another one that somebody chooses begins far down, it comes
 * into view.
 */
export function useSectionInView(section: string) {
  const content = useRef<HTMLDivElement>(null);
  const shown = useRef(section);
  useEffect(() => {
    if (shown.current === section) return;
    shown.current = section;
    const element = content.current;
    if (element && element.getBoundingClientRect().top > window.innerHeight / 2) element.scrollIntoView();
  }, [section]);
  return content;
}
