import { useMemo } from "react";

/** Holds the card of an order or a tour beside its block, and in its place when that moves to another line meanwhile. */
export function useCardAnchor(id: string, opened: HTMLElement) {
  return useMemo(() => {
    let place = opened.getBoundingClientRect();
    function getBoundingClientRect() {
      if (opened.isConnected) place = opened.getBoundingClientRect();
      return place;
    }
    const findBlock = () =>
      opened.isConnected ? opened : document.querySelector<HTMLElement>(`[data-block="${CSS.escape(id)}"]`);
    return { anchor: { contextElement: opened, getBoundingClientRect }, findBlock };
  }, [id, opened]);
}
