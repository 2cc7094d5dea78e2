/*
 * Opens a PDF blob with pdf.js and shows its pages in a scrolling column. Loading fetches all page
 * objects first, shows them, and adds their text afterwards; the drawing is left to each page
 * view. The `reader` ref remembers where the reader is: scrolling writes it, and a change of zoom
 * reads it to restore the place. It is a ref because scrolling must not render the whole column
 * again.
 */
import type { PDFDocumentLoadingTask, PDFPageProxy } from "pdfjs-dist";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { cn } from "#ui/foundation";
import { DocumentPagePlaceholder, DocumentPageView } from "./document-page";
import { PAGE_GAP_PX, pageAt, pageWidth } from "./page-layout";
import { readPdf } from "./pdf-library";

export type DocumentViewerProps = {
  /** The PDF itself: the policy of our pages lets no script read an address. */
  file: Blob;
  /** Its name for assistive technology. */
  title: string;
  zoom?: number;
  /** Counts from 1. */
  initialPage?: number;
  className?: string;
  onLoad?: (pageCount: number) => void;
  onPageChange?: (page: number) => void;
  onError?: () => void;
};

async function textOf(page: PDFPageProxy): Promise<string> {
  const { items } = await page.getTextContent();
  // Marked content items carry no `str` and count as empty text.
  return items.map((item) => ("str" in item ? item.str : "")).join(" ");
}

/** A PDF as one column of pages. */
export function DocumentViewer({
  file,
  title,
  zoom = 1,
  initialPage = 1,
  className,
  onLoad,
  onPageChange,
  onError,
}: DocumentViewerProps) {
  const scroller = useRef<HTMLElement>(null);
  const [viewerWidth, setViewerWidth] = useState(0);
  const [pages, setPages] = useState<PDFPageProxy[]>([]);
  const [texts, setTexts] = useState<string[]>([]);
  // Holds the callbacks of the latest render, so the loading effect can depend on the file alone
  // and new functions from the parent don't load the PDF again.
  const listeners = useRef({ onLoad, onPageChange, onError });
  listeners.current = { onLoad, onPageChange, onError };
  // `page` is the last one reported, `fraction` the scroll offset as a share of the full height,
  // and `hasBegun` tells whether the jump to the first page is done.
  const reader = useRef({ page: 1, fraction: 0, hasBegun: false });
  // Before the first measurement the viewer width is 0, and `pageWidth` then answers with its
  // maximum times the zoom.
  const width = pageWidth(viewerWidth, zoom);

  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const measure = () => setViewerWidth(element.clientWidth);
    // Measured once by hand before the first paint, so the size is known even where there is no
    // ResizeObserver.
    measure();
    if (typeof ResizeObserver === "undefined") return;
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  useEffect(() => {
    let isOver = false;
    let task: PDFDocumentLoadingTask | undefined;
    setPages([]);
    setTexts([]);
    reader.current = { page: 1, fraction: 0, hasBegun: false };
    const load = async () => {
      task = await readPdf(file);
      // The cleanup may have run while the library was loading and found no task to destroy, so it
      // is destroyed here.
      if (isOver) return void task.destroy();
      const pdf = await task.promise;
      // pdf.js counts pages from 1, the array from 0.
      const read = await Promise.all(Array.from({ length: pdf.numPages }, (_, index) => pdf.getPage(index + 1)));
      if (isOver) return;
      setPages(read);
      listeners.current.onLoad?.(read.length);
      // Text comes after the pages are on screen, so a long document need not wait for it.
      const found = await Promise.all(read.map(textOf));
      if (!isOver) setTexts(found);
    };
    // A failure at any step above ends here, that of the text included. Destroying the task can
    // also reject, which is ignored once the effect is over.
    load().catch(() => !isOver && listeners.current.onError?.());
    return () => {
      isOver = true;
      task?.destroy();
    };
  }, [file]);

  // The reader begins on the page that is asked for.
  useLayoutEffect(() => {
    const element = scroller.current;
    // Waits until both the pages and the real width are there, because offsets taken earlier would
    // belong to another layout. `hasBegun` then keeps a later resize from throwing the reader
    // back.
    if (!element || pages.length === 0 || viewerWidth === 0 || reader.current.hasBegun) return;
    reader.current.hasBegun = true;
    if (initialPage <= 1) return;
    // A number past the end lands on the last page: 9 of 4 becomes 4.
    const first = element.querySelector<HTMLElement>(`[data-page-number="${Math.min(initialPage, pages.length)}"]`);
    if (first) element.scrollTop = first.offsetTop - PAGE_GAP_PX;
  }, [pages, viewerWidth, initialPage]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another zoom moves the text away from under the reader.
  useLayoutEffect(() => {
    // Runs after the pages have their new size and before the browser paints. A reader at 2000 of
    // 8000 has the fraction 0.25 and is put at 3000 when the column grows to 12000.
    const element = scroller.current;
    if (element) element.scrollTop = reader.current.fraction * element.scrollHeight;
  }, [zoom]);

  const follow = (element: HTMLElement) => {
    const { scrollTop, scrollHeight, clientHeight } = element;
    reader.current.fraction = scrollHeight ? scrollTop / scrollHeight : 0;
    const boxes = [...element.querySelectorAll<HTMLElement>("[data-page-number]")];
    const tops = boxes.map(({ offsetTop }) => offsetTop);
    const page = pageAt(tops, scrollTop, clientHeight);
    // Scroll events come in quick succession; the parent hears of a page just when it differs from
    // the last one.
    if (page === reader.current.page) return;
    reader.current.page = page;
    listeners.current.onPageChange?.(page);
  };

  return (
    <section
      ref={scroller}
      aria-label={title}
      aria-busy={pages.length === 0}
      data-document-scroller
      // The arrow keys scroll it.
      // biome-ignore lint/a11y/noNoninteractiveTabindex: nothing in it takes the focus.
      tabIndex={0}
      onScroll={({ currentTarget }) => follow(currentTarget)}
      className={cn(
        "thin-scrollbar relative min-h-0 overflow-auto bg-trovela-surface outline-none",
        "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
        className,
      )}
    >
      <div className="flex w-fit min-w-full flex-col" style={{ gap: PAGE_GAP_PX, padding: PAGE_GAP_PX }}>
        {pages.length === 0 && <DocumentPagePlaceholder width={width} />}
        {pages.map((page, index) => (
          <DocumentPageView key={page.pageNumber} page={page} width={width} text={texts[index]} />
        ))}
      </div>
    </section>
  );
}
