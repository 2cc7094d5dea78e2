/*
 * Renders a page of an already opened PDF into a canvas, next to the page's text for screen
 * readers. An intersection observer says whether the box is near the visible part of the scroller;
 * this mounts or removes the canvas, and a second effect then paints it. The box keeps its size
 * either way, so scroll positions don't depend on what has been drawn.
 */
import type { PDFPageProxy } from "pdfjs-dist";
import { useEffect, useRef, useState } from "react";
import { cn, Skeleton } from "#ui/foundation";
import { canvasDensity, pageHeight } from "./page-layout";

/**
 * Distance above and below the scroller at which a page already counts as near.
 */
const PRERENDER_MARGIN_PX = 1200;

/** Stands where the first page will be. */
export function DocumentPagePlaceholder({ width }: { width: number }) {
  // With no page to measure, the height follows A4: a width of 800 gives 1131.
  return <Skeleton className="mx-auto rounded-none bg-white" style={{ width, height: pageHeight(width) }} />;
}

type DocumentPageViewProps = { page: PDFPageProxy; width: number; text: string | undefined };

/** One page. It has its size at once and is drawn when the reader comes near. */
export function DocumentPageView({ page, width, text }: DocumentPageViewProps) {
  const box = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  // Without the observer each page counts as near from the start, and the effect below leaves it
  // so.
  const [isNear, setNear] = useState(typeof IntersectionObserver === "undefined");
  const [isDrawn, setDrawn] = useState(false);
  const original = page.getViewport({ scale: 1 });
  const height = pageHeight(width, original);
  const widthInPoints = original.width;

  useEffect(() => {
    if (!box.current || typeof IntersectionObserver === "undefined") return;
    const observer = new IntersectionObserver(([entry]) => setNear(entry?.isIntersecting ?? false), {
      root: box.current.closest("[data-document-scroller]"),
      rootMargin: `${PRERENDER_MARGIN_PX}px 0px`,
    });
    observer.observe(box.current);
    return () => observer.disconnect();
  }, []);

  useEffect(() => {
    if (!isNear || !canvas.current) return;
    const density = canvasDensity({ width, height }, window.devicePixelRatio);
    // The scale turns PDF points into canvas pixels: a page 400 points wide, shown at 800 with
    // density 2, gets scale 4 and a canvas 1600 pixels wide.
    const viewport = page.getViewport({ scale: (width / widthInPoints) * density });
    const element = canvas.current;
    element.width = Math.floor(viewport.width);
    element.height = Math.floor(viewport.height);
    const task = page.render({ canvas: element, viewport });
    // A page that cannot be drawn, or need not any more, stays blank.
    task.promise.then(() => setDrawn(true)).catch(() => {});
    return () => {
      // Cancelling rejects the promise above, whose empty catch absorbs it. The reset lets the
      // next drawing fade in again.
      task.cancel();
      setDrawn(false);
    };
  }, [isNear, page, width, height, widthInPoints]);

  return (
    <div
      ref={box}
      data-page-number={page.pageNumber}
      className="relative mx-auto shrink-0 bg-white shadow-sm"
      style={{ width, height }}
    >
      {isNear && (
        <canvas
          ref={canvas}
          className={cn("size-full transition-opacity duration-(--motion-popup)", !isDrawn && "opacity-0")}
        />
      )}
      <p className="sr-only">{text}</p>
    </div>
  );
}
