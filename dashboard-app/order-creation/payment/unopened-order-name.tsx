import { useEffect, useEffectEvent } from "react";
import { formatOrderReference } from "#app/orders";
import { useSearchParams } from "#app/runtime";

type UnopenedOrderNameProps = {
  /** Where the order opens. */
  href: string;
  /** Its page is there, whichever way somebody took. */
  onOpened: () => void;
};

/** Names an order whose page has not opened yet. */
export function UnopenedOrderName({ href, onOpened }: UnopenedOrderNameProps) {
  const orderId = new URLSearchParams(href.split("?")[1]).get("orderId");
  const isOpen = useSearchParams().get("orderId") === orderId;
  const tell = useEffectEvent(onOpened);
  useEffect(() => {
    if (orderId && isOpen) tell();
  }, [orderId, isOpen]);
  return orderId && formatOrderReference(orderId);
}
