import type { ComponentPropsWithoutRef } from "react";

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

/** The look of rows that open their record. */
export const ACTIVE_ROW_CLASS =
  "cursor-pointer focus-visible:outline-2 focus-visible:outline-trovela-navy focus-visible:-outline-offset-2";

type RowHandlers = Pick<ComponentPropsWithoutRef<"tr">, "tabIndex" | "onClick" | "onKeyDown">;

/** Lets a row open its record by a click beside its controls, by Enter and by the space bar. */
export function rowActivation(open: (() => void) | undefined, { tabIndex, onClick, onKeyDown }: RowHandlers = {}) {
  return {
    tabIndex: open ? 0 : tabIndex,
    onClick(event) {
      onClick?.(event);
      if (event.defaultPrevented || isInteractiveRowTarget(event.currentTarget, event.target)) return;
      open?.();
    },
    onKeyDown(event) {
      onKeyDown?.(event);
      if (event.defaultPrevented || !open || event.target !== event.currentTarget) return;
      if (event.key !== "Enter" && event.key !== " ") return;
      event.preventDefault();
      open();
    },
  } satisfies RowHandlers;
}
