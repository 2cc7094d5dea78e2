import { useCallback, useRef } from "react";
import { followWhenGone, noteNeighbours } from "./neighbour";

const DIALOG = "[role=dialog], [role=alertdialog]";

const topDrawer = (popup: HTMLElement) =>
  [...document.querySelectorAll<HTMLElement>("[data-side-drawer][aria-modal]")].findLast((open) => open !== popup);

/** What has the keyboard's focus. For a choice from a list or a menu it is what has opened that: it is about to close. */
function focusedControl(): Element | null {
  const focused = document.activeElement;
  const isChoice = focused?.closest("[role=listbox], [role=menu]");
  const opened = "[role=combobox][data-popup-side], [aria-haspopup=menu][data-popup-open]";
  return (isChoice && document.querySelector(opened)) || focused;
}

/** What is typed first replaces the value that the first field begins with, as after a Tab. */
function selectText({ target }: Event): void {
  if (target instanceof HTMLInputElement) target.select();
}

type Asked = {
  popup: HTMLElement;
  opener: Element | null;
  around: HTMLElement | null | undefined;
  neighbour: (() => HTMLElement | undefined) | null;
};

/**
 * For an overlay that may end with its own button gone: the keyboard's focus then stays in the drawer that had the button,
 * instead of going behind it, or goes to the button's neighbour on the page. Gives the overlay's ref and its `finalFocus`.
 */
export function useReturnFocus() {
  const asked = useRef<Asked>(undefined);
  const ref = useCallback((popup: HTMLElement | null) => {
    const opener = focusedControl();
    // The ref may be set anew while the overlay is open.
    if (!popup || popup.contains(opener)) return;
    // The button may be gone already when what it has begun opens the overlay.
    const around = opener === document.body ? topDrawer(popup) : opener?.closest<HTMLElement>(DIALOG);
    asked.current = { popup, opener, around, neighbour: opener && noteNeighbours(opener) };
    popup.addEventListener("focusin", selectText, { once: true });
  }, []);
  const finalFocus = useCallback(() => {
    const { popup, opener, around, neighbour } = asked.current ?? {};
    const now = focusedControl();
    const isInside = !now || now === document.body || popup?.contains(now);
    // Whoever was asked has gone on elsewhere.
    if (!isInside && (around?.contains(now) || !now.closest(`${DIALOG}, [role=menu], [role=listbox]`))) return false;
    const back = opener instanceof HTMLElement && opener !== document.body && opener.isConnected && opener;
    if (!around?.isConnected) {
      if (opener instanceof HTMLElement && opener !== document.body && neighbour) {
        requestAnimationFrame(() => followWhenGone(opener, neighbour));
      }
      return back || true;
    }
    // The button may also go in the same moment as the overlay.
    requestAnimationFrame(() => {
      if (document.activeElement === document.body) around.focus({ preventScroll: true });
    });
    return back || around;
  }, []);
  return { ref, finalFocus };
}
