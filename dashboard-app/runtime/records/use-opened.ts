import { useCallback, useState } from "react";

/**
 * What an overlay shows. It keeps its content while it closes; `opening` counts, so that a form keyed by it begins anew each
 * time.
 */
export function useOpened<Content>() {
  const [state, setState] = useState<{ content: Content | null; isOpen: boolean; opening: number }>({
    content: null,
    isOpen: false,
    opening: 0,
  });
  const open = useCallback(
    (content: Content) => setState(({ opening }) => ({ content, isOpen: true, opening: opening + 1 })),
    [],
  );
  const close = useCallback(() => setState((current) => ({ ...current, isOpen: false })), []);
  return { ...state, open, close };
}
