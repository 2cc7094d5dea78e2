import { useMemo } from "react";

/** The place of an order's card: beside its block, also when that has moved to another line meanwhile. */
export function useOrderAnchor(orderId: string, opened: HTMLElement) {
  return useMemo(() => {
    const findBlock = () =>
      opened.isConnected ? opened : document.querySelector<HTMLElement>(`[data-order="${CSS.escape(orderId)}"]`);
    // Out of sight, it leaves the card where it stands.
    let place = opened.getBoundingClientRect();
    function getBoundingClientRect() {
      place = findBlock()?.getBoundingClientRect() ?? place;
      return place;
    }
    return { anchor: { contextElement: opened, getBoundingClientRect }, findBlock };
  }, [orderId, opened]);
}
