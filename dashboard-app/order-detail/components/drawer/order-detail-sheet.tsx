import type { ReactNode } from "react";
import type { OrderDetailContext } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { LazyOrderDetailContent, OrderDrawer } from "./order-drawer";

export type OrderDetailSheetProps = {
  orderId: string | null;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Opens the caller's own way to choose a driver. */
  onAssignClick?: (order: Order) => void;
  /** The order has changed; the caller reads its board anew. */
  onMutationSuccess?: () => void;
  context?: OrderDetailContext;
  variant?: "default" | "dispatch";
  /** What the viewer can do about the order, below it. */
  action?: ReactNode;
};

/** One order in a drawer beside whatever lists it. */
export function OrderDetailSheet({
  orderId,
  open,
  onOpenChange,
  onAssignClick,
  onMutationSuccess,
  context = "fleet",
  variant = "dispatch",
  action,
}: OrderDetailSheetProps) {
  return (
    <OrderDrawer open={open} shown={orderId} onOpenChange={onOpenChange}>
      {orderId && (
        <LazyOrderDetailContent
          key={orderId}
          orderId={orderId}
          onClose={() => onOpenChange(false)}
          context={context}
          variant={variant}
          onDispatchAssign={onAssignClick}
          onDispatchMutationSuccess={onMutationSuccess}
          driverExecution={action ? { action } : undefined}
        />
      )}
    </OrderDrawer>
  );
}
