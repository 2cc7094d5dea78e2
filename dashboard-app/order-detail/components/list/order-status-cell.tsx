import { timestampMs } from "@bufbuild/protobuf/wkt";
import { Check, Copy } from "lucide-react";
import {
  formatOrderReference,
  isFleetInternalOrder,
  isOpenOrderStatus,
  type LiveOrder,
  useOrderDispatchStatus,
  useOrderStatus,
} from "#app/order-detail";
import type { GetOrderStatusResponse, Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import { orderState, useOrderStateLabel } from "../use-order-state";

/** The order with a status that was read after it. */
function withReportedStatus(order: Order, reported: GetOrderStatusResponse | undefined): Order {
  if (!reported?.updatedAt || !order.updatedAt) return order;
  if (timestampMs(reported.updatedAt) <= timestampMs(order.updatedAt)) return order;
  return { ...order, status: reported.status, trackingStage: reported.trackingStage };
}

type OrderStatusBadgeProps = { order: Order; live?: LiveOrder | undefined; organizationId: string };

/** Where an order stands now. Only open orders are asked about again. */
export function OrderStatusBadge({ order, live, organizationId }: OrderStatusBadgeProps) {
  const isInternal = isFleetInternalOrder(order);
  const isOpen = isOpenOrderStatus(order.status);
  const { data: reported } = useOrderStatus(order.id, isOpen && !isInternal && !live);
  const { data: dispatch } = useOrderDispatchStatus(order.id, organizationId, isOpen && isInternal, {
    summaryOnly: true,
  });
  const state = orderState(live ? order : withReportedStatus(order, reported), organizationId, dispatch?.internalOrder);
  const labelOf = useOrderStateLabel();
  return (
    <Badge className={cn(state.presentation.badgeClass)} data-status={state.presentation.status}>
      {labelOf(state)}
    </Badge>
  );
}

type OrderStatusCellProps = OrderStatusBadgeProps & { isCopied: boolean; onCopy: (orderId: string) => void };

export function OrderStatusCell({ isCopied, onCopy, ...state }: OrderStatusCellProps) {
  const t = useTranslations("orderSheet.orderId");
  const Icon = isCopied ? Check : Copy;
  const { id } = state.order;
  return (
    <div className="flex flex-col items-start gap-0.5">
      <OrderStatusBadge {...state} />
      <button
        type="button"
        aria-label={`${t("label")} ${formatOrderReference(id)}`}
        onClick={() => onCopy(id)}
        className="group/id flex items-center gap-1 rounded-sm font-mono text-trovela-grey text-xs leading-4 outline-none hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        {formatOrderReference(id)}
        <Icon
          aria-hidden="true"
          className={cn(
            "size-3",
            !isCopied && "opacity-0 group-hover/id:opacity-100 group-focus-visible/id:opacity-100",
          )}
        />
      </button>
    </div>
  );
}
