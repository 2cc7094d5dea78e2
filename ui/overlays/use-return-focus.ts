import { useCallback, useRef } from "react";

const OVERLAY = "[role=dialog], [role=alertdialog]";

/**
 * For a question whose answer may take away the button that asked it: the keyboard's focus then stays in the drawer that had
 * the button, instead of going behind it. Gives the ref and the `finalFocus` of the question.
 */
export function useReturnFocus() {
  const asked = useRef<{ popup: HTMLElement; opener: Element | null; around: HTMLElement | null }>(undefined);
  const ref = useCallback((popup: HTMLElement | null) => {
    const opener = document.activeElement;
    if (popup) asked.current = { popup, opener, around: opener?.closest<HTMLElement>(OVERLAY) ?? null };
  }, []);
  const finalFocus = useCallback(() => {
    const { popup, opener, around } = asked.current ?? {};
    const now = document.activeElement;
    // Whoever was asked has gone on elsewhere.
    if (now && now !== document.body && !popup?.contains(now)) return false;
    return !opener?.isConnected && around?.isConnected ? around : true;
  }, []);
  return { ref, finalFocus };
}
