/*
 * Registers an order with dnd-kit under its id and splits the drag listeners: pointer presses are
 * heard on the whole wrapper, key presses on a small grip button. The grip is handed to the
 * children function, which decides where in the card it stands. A disabled card gets null instead,
 * so children must cope without a handle.
 */
import { useDraggable } from "@dnd-kit/core";
import { GripVertical } from "lucide-react";
import type { ReactNode } from "react";
import { formatOrderReference } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

type DraggableOrderProps = { order: Order; disabled: boolean; children: (handle: ReactNode) => ReactNode };

/** Lets a card be dragged by the pointer as a whole, and by the keyboard from its handle. */
export function DraggableOrder({ order, disabled, children }: DraggableOrderProps) {
  const t = useTranslations("dispatchBoard");
  // The attributes are not spread on the wrapper, which would make the whole card a focusable
  // button around its own controls. Only the description is passed on, to the grip.
  const { setNodeRef, setActivatorNodeRef, listeners, attributes, isDragging } = useDraggable({
    id: order.id,
    disabled,
  });
  return (
    <div
      ref={setNodeRef}
      onPointerDown={(event) => listeners?.onPointerDown?.(event)}
      className={cn("touch-manipulation", !disabled && "cursor-grab", isDragging && "opacity-40")}
    >
      {children(
        disabled ? null : (
          <button
            type="button"
            ref={setActivatorNodeRef}
            aria-label={t("moveOrder", { reference: formatOrderReference(order.id) })}
            aria-describedby={attributes["aria-describedby"]}
            data-card-control
            onKeyDown={(event) => listeners?.onKeyDown?.(event)}
            className="-ms-1.5 flex h-6 w-4 cursor-grab items-center justify-center rounded-sm text-trovela-grey-muted outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            <GripVertical aria-hidden="true" className="size-4" />
          </button>
        ),
      )}
    </div>
  );
}
