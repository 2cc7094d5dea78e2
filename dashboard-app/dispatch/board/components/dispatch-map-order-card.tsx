/*
 * Floats the picked order over the lower edge of the map, using the same card as elsewhere on the
 * board. It keeps no state: the button in the corner and the Escape key both just call onClose,
 * and the parent has to take the card away.
 */
import { X } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { useTranslations } from "#ui/environment";
import type { BoardOrder } from "../rules/board-orders";
import { DispatchOrderCard, type OrderCardActions } from "./dispatch-order-card";
import { useOrderCardTexts } from "./dispatch-orders-list";

type DispatchMapOrderCardProps = {
  entry: BoardOrder;
  organizationId: string;
  onClose: () => void;
  actions: OrderCardActions;
  isAssigning?: boolean;
};

/**
 * Used as a DOM id, so at most one such card may be mounted at a time.
 */
export const DISPATCH_MAP_ORDER_CARD_ID = "dispatch-map-order-card";

/** The order that was picked on the map. */
export function DispatchMapOrderCard({
  entry,
  organizationId,
  onClose,
  actions,
  isAssigning = false,
}: DispatchMapOrderCardProps) {
  const t = useTranslations("fleetDispatch.mapOrderCard");
  const texts = useOrderCardTexts();
  // Sees the latest onClose at each key press, though the listener is attached just once.
  const closeOnEscape = useEffectEvent((event: KeyboardEvent) => {
    // If something else has handled Escape and prevented its default, the card stays open.
    if (event.key === "Escape" && !event.defaultPrevented) onClose();
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => closeOnEscape(event);
    // Listens on the document, so Escape works wherever the focus is; the cleanup removes this
    // same function.
    document.addEventListener("keydown", listen);
    return () => document.removeEventListener("keydown", listen);
  }, []);
  return (
    <div
      id={DISPATCH_MAP_ORDER_CARD_ID}
      className="absolute inset-x-0 bottom-4 mx-auto w-[26rem] max-w-[calc(100%-1.5rem)] rounded-lg shadow-float"
    >
      <DispatchOrderCard
        order={entry.order}
        group={entry.group}
        isStuck={entry.isStuck}
        organizationId={organizationId}
        isSelected={false}
        isAssigning={isAssigning}
        {...texts(entry.order)}
        actions={actions}
      />
      <button
        type="button"
        aria-label={t("close")}
        onClick={onClose}
        className="absolute -end-3 -top-3 flex size-7 items-center justify-center rounded-full bg-white shadow-float outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <X aria-hidden="true" className="size-4" />
      </button>
    </div>
  );
}
