/** What dialogs, menus, popovers and tooltips have in common. */

const fade = "transition-opacity duration-(--motion-drawer) data-ending-style:opacity-0 data-starting-style:opacity-0";

/**
 * Shares its layer with `dialogViewport`, so within one stacking context the one that comes later
 * in the document lies on top.
 */
export const overlaySurface = `fixed inset-0 z-(--layer-dialog) bg-overlay ${fade}`;

export const dialogViewport = "fixed inset-0 z-(--layer-dialog) flex items-center justify-center p-4";

export const dialogSurface = [
  "relative w-full max-w-lg rounded-xl bg-white p-6 text-trovela-navy shadow-panel outline-none",
  "transition-[scale,opacity] duration-(--motion-drawer) ease-out",
  "data-ending-style:scale-90 data-ending-style:opacity-0 data-starting-style:scale-90 data-starting-style:opacity-0",
];

/**
 * Sets no scale of its own: each surface below adds one, and it grows from the point in
 * `--transform-origin`.
 */
const popupSurface =
  "rounded-lg bg-white text-trovela-navy shadow-float outline-none origin-(--transform-origin) ease-out transition-[scale,opacity] duration-(--motion-popup) data-ending-style:opacity-0 data-starting-style:opacity-0";

export const menuSurface = `${popupSurface} min-w-40 p-2 data-ending-style:scale-90 data-starting-style:scale-90`;
/**
 * Scales less than menus and tooltips, as a popover may be wide: one of 320 pixels starts at 304,
 * where 90% would give 288.
 */
export const popoverSurface = `${popupSurface} data-ending-style:scale-95 data-starting-style:scale-95`;
export const tooltipSurface = `${popupSurface} max-w-64 p-3.5 text-xs data-ending-style:scale-90 data-starting-style:scale-90`;
