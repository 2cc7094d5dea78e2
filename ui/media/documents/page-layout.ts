/** Space around the column of pages and between them. */
export const PAGE_GAP_PX = 24;
const MAX_PAGE_WIDTH_PX = 800;
const MAX_CANVAS_PIXELS = 16_000_000;
const A4_RATIO = 297 / 210;

export const DOCUMENT_VIEWER_ZOOM_STEPS: readonly number[] = [0.5, 0.75, 1, 1.25, 1.5, 2];

export type Size = { width: number; height: number };

/** How wide pages are shown in a viewer of this inner width; 0 when that is not known yet. */
export function pageWidth(viewerWidth: number, zoom: number): number {
  const free = Math.max(0, viewerWidth - 2 * PAGE_GAP_PX) || MAX_PAGE_WIDTH_PX;
  return Math.round(Math.min(free, MAX_PAGE_WIDTH_PX) * zoom);
}

export const pageHeight = (width: number, page?: Size): number =>
  Math.round(width * (page ? page.height / page.width : A4_RATIO));

/** Device pixels for each pixel of the page; large pages get fewer, so that they stay within memory. */
export const canvasDensity = ({ width, height }: Size, deviceRatio: number): number =>
  Math.min(deviceRatio || 1, Math.sqrt(MAX_CANVAS_PIXELS / (width * height)));

/** The page, from 1, on which a reader looks who has scrolled so far. */
export function pageAt(tops: readonly number[], scrollTop: number, viewerHeight: number): number {
  return Math.max(1, tops.filter((top) => top <= scrollTop + viewerHeight / 3).length);
}
