import { useCallback, useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from "react";

/** A value that follows once it has stayed the same for a while, such as a typed search. */
export function useDebouncedValue<Value>(value: Value, delayMs = 400): Value {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), delayMs);
    return () => clearTimeout(timer);
  }, [value, delayMs]);
  return settled;
}

export function useIsDesktopBreakpoint(query = "(min-width: 1024px)"): boolean {
  const subscribe = useCallback(
    (onChange: () => void) => {
      const list = window.matchMedia(query);
      list.addEventListener("change", onChange);
      return () => list.removeEventListener("change", onChange);
    },
    [query],
  );
  return useSyncExternalStore(
    subscribe,
    () => window.matchMedia(query).matches,
    () => false,
  );
}

export function useDocumentVisibility(): boolean {
  return useSyncExternalStore(
    (onChange) => {
      document.addEventListener("visibilitychange", onChange);
      return () => document.removeEventListener("visibilitychange", onChange);
    },
    () => document.visibilityState !== "hidden",
    () => true,
  );
}

/**
 * Tells a late answer whether its screen is still there, and still about the same `subject`, such as the record that it shows. The
 * function that a press finds means the subject of that moment.
 */
export function useIsShown(subject?: string | null): () => boolean {
  const shown = useRef<{ subject: string | null | undefined }>(undefined);
  useLayoutEffect(() => {
    shown.current = { subject };
    return () => {
      shown.current = undefined;
    };
  }, [subject]);
  return useCallback(() => shown.current !== undefined && shown.current.subject === subject, [subject]);
}
