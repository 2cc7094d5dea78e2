import { useCallback, useLayoutEffect, useRef } from "react";

/** Where the keyboard's focus goes when an overlay closes; `false` leaves it where the user has put it meanwhile. */
type FinalFocus = () => HTMLElement | null | false;

/** Neither lost nor in an overlay. */
const isFocusElsewhere = () =>
  document.activeElement !== document.body && !document.activeElement?.closest("[role=dialog], [role=alertdialog]");

/**
 * For a drawer that stays open while one record after the other is chosen beside it: the `finalFocus` that leads back to where
 * the one that is shown was chosen.
 */
export function useOpenerFocus(shown: string | null | undefined): FinalFocus {
  const opener = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (shown && isFocusElsewhere()) opener.current = document.activeElement;
  }, [shown]);
  return useCallback(() => {
    if (isFocusElsewhere()) return false;
    return opener.current instanceof HTMLElement && opener.current.isConnected ? opener.current : null;
  }, []);
}
