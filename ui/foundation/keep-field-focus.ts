/** What cannot be used for now, by itself or with the part of the page around it. */
export const SWITCHED_OFF = ":disabled, [inert] *";

/**
 * Gives the keyboard's focus back to a field that was switched off under it, as forms do while they are being saved. Ends with the
 * function that is given back.
 */
export function keepFieldFocus(document: Document): () => void {
  let focused: HTMLElement | null = null;
  let isOff = false;
  const observer = new MutationObserver(() => {
    const wasOff = isOff;
    isOff = focused?.matches(SWITCHED_OFF) === true;
    // Whoever has gone on to another field stays there.
    if (wasOff && !isOff && document.activeElement?.contains(focused)) focused?.focus({ preventScroll: true });
  });
  const watch = ({ target }: FocusEvent) => {
    // A dialog takes the focus that its field has lost.
    if (!(target instanceof HTMLElement) || (isOff && target.contains(focused))) return;
    focused = target;
    isOff = false;
  };
  observer.observe(document, { subtree: true, attributeFilter: ["disabled", "inert"] });
  document.addEventListener("focusin", watch);
  return () => {
    document.removeEventListener("focusin", watch);
    observer.disconnect();
  };
}
