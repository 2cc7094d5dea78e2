import { Repeat2 } from "lucide-react";
import { isRebookableOrder, rebookingPath } from "#app/orders";
import { DashboardLink } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { buttonVariants } from "#ui/foundation";

/** Leads a business to its form with the route and goods of an order that is done. Nothing for what cannot be repeated. */
export function OrderAgainLink({ order, label }: { order: Order; label: string }) {
  if (!isRebookableOrder(order)) return null;
  return (
    <DashboardLink
      href={rebookingPath({ orderId: order.id, organizationId: order.organizationId })}
      className={buttonVariants({ variant: "outline", size: "chat" })}
    >
      <Repeat2 aria-hidden="true" />
      {label}
    </DashboardLink>
  );
}
