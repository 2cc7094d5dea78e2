import { useEffect } from "react";
import { OrderChatButton, useOpenOrderChat, useOrderChatUnread } from "#app/support-chat/order-chat";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type OrderChatActionProps = {
  order: Order;
  /** Nobody of the order reads there until a customer has written. */
  isCustomerOnly: boolean;
};

/** The chat of the people around an order, with what is new in it. */
export function OrderChatAction({ order, isCustomerOnly }: OrderChatActionProps) {
  const t = useTranslations("supportChat");
  const { unread, isBegun } = useOrderChatUnread(order);
  const { open, isOpening, hasFailed } = useOpenOrderChat(order.id);
  useEffect(() => {
    if (hasFailed) toast.error(t("unavailableTitle"));
  }, [hasFailed, t]);
  if (isCustomerOnly && !isBegun) return null;
  return (
    <OrderChatButton
      hasUnread={unread !== undefined}
      unreadLabel={t("unreadCountLabel", { count: unread?.count ?? 0 })}
      disabled={isOpening}
      onClick={() => open(unread?.conversationId)}
    />
  );
}
