const INTERACTIVE =
  'a, button, input, select, textarea, summary, [contenteditable="true"], [role="button"], [role="link"], [role="menuitem"]';

/** Whether an event began on a control inside a row, which then keeps it for itself. */
export function isInteractiveRowTarget(row: Element, target: EventTarget | null): boolean {
  if (!(target instanceof Element) || target === row) return false;
  const control = target.closest(INTERACTIVE);
  return control !== null && control !== row;
}
