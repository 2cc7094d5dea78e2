import { useCallback, useLayoutEffect, useRef } from "react";

/** Where the keyboard's focus goes when an overlay closes; `false` leaves it where the user has put it meanwhile. */
type FinalFocus = () => HTMLElement | null | false;

/** Whether the keyboard's focus is neither lost nor in such an overlay. */
const isFocusOutside = (overlay: string) =>
  document.activeElement !== document.body && !document.activeElement?.closest(overlay);

/**
 * For a drawer that stays open while one record after the other is chosen beside it: the `finalFocus` that leads back to where
 * the one that is shown was chosen.
 */
export function useOpenerFocus(shown: string | null | undefined): FinalFocus {
  const opener = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (shown && isFocusOutside("[role=dialog], [role=alertdialog]")) opener.current = document.activeElement;
  }, [shown]);
  return useCallback(() => {
    // Another overlay may have opened in the place of the one that closes.
    if (isFocusOutside("[data-closed]")) return false;
    return opener.current instanceof HTMLElement && opener.current.isConnected ? opener.current : null;
  }, []);
}
