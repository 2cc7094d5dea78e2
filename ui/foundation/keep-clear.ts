/**
 * For a bar that stays at the foot of what scrolls above it: what the keyboard comes to stops above the bar, not behind it. This is
 * the bar's ref.
 */
export function keepClear(bar: HTMLElement | null): (() => void) | undefined {
  // React calls it with nothing only where no cleanup was given back.
  if (!bar) return undefined;
  let scroller = bar.parentElement;
  while (scroller && !/auto|scroll/.test(getComputedStyle(scroller).overflowY)) scroller = scroller.parentElement;
  const { style } = scroller ?? document.documentElement;
  style.scrollPaddingBottom = `${bar.offsetHeight}px`;
  return () => {
    style.scrollPaddingBottom = "";
  };
}
