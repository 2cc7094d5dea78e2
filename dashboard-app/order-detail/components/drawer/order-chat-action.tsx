import { useEffect } from "react";
import { OrderChatButton, useOpenOrderChat, useOrderChatUnread } from "#app/support-chat/order-chat";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type OrderChatActionProps = {
  orderId: string;
  /** Nobody of the order reads there until a customer has written. */
  isCustomerOnly: boolean;
};

/** The chat of the people around an order, with what is new in it. */
export function OrderChatAction({ orderId, isCustomerOnly }: OrderChatActionProps) {
  const t = useTranslations("supportChat");
  const { hasUnread, unreadCount, isBegun } = useOrderChatUnread(orderId);
  const { open, isOpening, hasFailed } = useOpenOrderChat(orderId);
  useEffect(() => {
    if (hasFailed) toast.error(t("unavailableTitle"));
  }, [hasFailed, t]);
  if (isCustomerOnly && !isBegun) return null;
  return (
    <OrderChatButton
      hasUnread={hasUnread}
      unreadLabel={t("unreadCountLabel", { count: unreadCount })}
      disabled={isOpening}
      onClick={open}
    />
  );
}
