import { type RefCallback, type RefObject, useCallback, useLayoutEffect, useRef } from "react";

/**
 * Keeps the keyboard's focus when one element takes the place of another: `arriving` becomes focused if the one with the ref
 * that is given back was.
 */
export function useFocusHandover(
  arriving: RefObject<HTMLElement | null>,
  hasArrived: boolean,
): RefCallback<HTMLElement> {
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    if (hasArrived && hadFocus.current) arriving.current?.focus({ preventScroll: true });
    hadFocus.current = false;
  }, [arriving, hasArrived]);
  return useCallback((leaving) => {
    return () => {
      hadFocus.current = leaving === document.activeElement;
    };
  }, []);
}
