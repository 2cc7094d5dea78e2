const INTERACTIVE =
  'a, button, input, select, textarea, summary, [contenteditable="true"], [role="button"], [role="link"], [role="menuitem"], [role="switch"]';

/** Whether an event began on a control inside a row, which then keeps it for itself. */
export function isInteractiveRowTarget(row: Element, target: EventTarget | null): boolean {
  if (!(target instanceof Element) || target === row) return false;
  // React also tells the row of events in a dialog or menu that one of its cells has opened.
  if (!row.contains(target)) return true;
  const control = target.closest(INTERACTIVE);
  return control !== null && control !== row;
}
