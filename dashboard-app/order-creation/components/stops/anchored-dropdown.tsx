import { type ReactNode, useLayoutEffect, useState } from "react";
import { createPortal } from "react-dom";

const GAP_PX = 4;

/** Keeps a list below the field that it belongs to, above everything that would cut it off. */
export function AnchoredDropdown({ anchor, children }: { anchor: Element | null; children: ReactNode }) {
  const [place, setPlace] = useState<{ top: number; left: number; width: number }>();

  useLayoutEffect(() => {
    if (!anchor) return;
    const follow = () => {
      const { bottom, left, width } = anchor.getBoundingClientRect();
      setPlace({ top: bottom + GAP_PX, left, width });
    };
    const observer = new ResizeObserver(follow);
    observer.observe(anchor);
    // Scrolling does not bubble, so it is caught on its way down.
    window.addEventListener("scroll", follow, { capture: true, passive: true });
    window.addEventListener("resize", follow);
    follow();
    return () => {
      observer.disconnect();
      window.removeEventListener("scroll", follow, { capture: true });
      window.removeEventListener("resize", follow);
    };
  }, [anchor]);

  if (!anchor || !place) return null;
  return createPortal(
    <div
      className="thin-scrollbar fixed z-(--layer-popup) max-h-72 overflow-y-auto rounded-lg bg-white p-1 text-trovela-navy shadow-float"
      style={place}
    >
      {children}
    </div>,
    document.body,
  );
}
