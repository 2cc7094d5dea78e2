/*
 * Shows an order's status as a badge, with its reference below as a button that copies it.
 * OrderStatusBadge decides whether the order alone settles the state or the dispatch status has to
 * be read too; both ways end in StateBadge, which supplies colour and wording. The copying itself
 * is left to the parent, which says through isCopied which row was copied last.
 */
import { Check, Copy } from "lucide-react";
import { memo, useState } from "react";
import { formatOrderReference, isFollowedByDispatch, isOpenOrderStatus, useOrderDispatchStatus } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import { type OrderState, orderState, useOrderStateLabel } from "../use-order-state";

type OrderStatusBadgeProps = { order: Order; organizationId: string };

/** Where an order stands now. Once somebody drives an open order of a fleet's own, its dispatch knows more. */
export function OrderStatusBadge(props: OrderStatusBadgeProps) {
  const { order, organizationId } = props;
  // All three must hold: an assignment, a fleet that follows the order, and a status that is still
  // open. Otherwise no dispatch query is made for the row.
  const isDispatched =
    order.assignment && isFollowedByDispatch(order, organizationId) && isOpenOrderStatus(order.status);
  // The choice is between components because the query hook in one of them could not be called
  // conditionally here.
  return isDispatched ? (
    <DispatchedOrderBadge {...props} />
  ) : (
    <StateBadge state={orderState(props.order, props.organizationId)} />
  );
}

function DispatchedOrderBadge({ order, organizationId }: OrderStatusBadgeProps) {
  // Until the answer is there, internalOrder is undefined and the badge shows the state taken from
  // the order alone.
  const { data } = useOrderDispatchStatus(order.id, organizationId, true, { summaryOnly: true });
  return <StateBadge state={orderState(order, organizationId, data?.internalOrder)} />;
}

function StateBadge({ state }: { state: OrderState }) {
  const labelOf = useOrderStateLabel();
  return (
    <Badge className={cn(state.presentation.badgeClass)} data-status={state.presentation.status}>
      {labelOf(state)}
    </Badge>
  );
}

/**
 * The parent holds the copied mark, so a row can lose it when another is copied.
 */
type OrderStatusCellProps = OrderStatusBadgeProps & { isCopied: boolean; onCopy: (orderId: string) => void };

/**
 * Memo compares props by reference, so onCopy must stay the same function between renders for rows
 * to be skipped.
 */
export const OrderStatusCell = memo(function OrderStatusCell({ isCopied, onCopy, ...state }: OrderStatusCellProps) {
  const t = useTranslations("orderSheet.orderId");
  // A list full of icons that nobody sees would open later.
  const [isNear, setNear] = useState(false);
  // The check mark shows without hovering; the copy icon is drawn after the first pointer or focus
  // and is visible only during either.
  const Icon = isCopied ? Check : Copy;
  const { id } = state.order;
  return (
    <div className="flex flex-col items-start gap-0.5">
      <OrderStatusBadge {...state} />
      <button
        type="button"
        aria-label={`${t("label")} ${formatOrderReference(id)}`}
        onClick={() => onCopy(id)}
        onPointerEnter={() => setNear(true)}
        onFocus={() => setNear(true)}
        className="group/id relative rounded-sm pe-4 font-mono text-trovela-grey text-xs leading-4 outline-none hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        {formatOrderReference(id)}
        {(isNear || isCopied) && (
          <Icon
            aria-hidden="true"
            className={cn(
              "absolute end-0 top-0.5 size-3",
              !isCopied && "hidden group-hover/id:block group-focus-visible/id:block",
            )}
          />
        )}
      </button>
    </div>
  );
});
