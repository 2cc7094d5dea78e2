import { useEffect } from "react";
import { OrderChatButton, useOpenOrderChat, useOrderChatUnread } from "#app/support-chat/order-chat";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

/** The chat of the people around an order, with what is new in it. */
export function OrderChatAction({ orderId }: { orderId: string }) {
  const t = useTranslations("supportChat");
  const { hasUnread, unreadCount } = useOrderChatUnread(orderId);
  const { open, isOpening, hasFailed } = useOpenOrderChat(orderId);
  useEffect(() => {
    if (hasFailed) toast.error(t("unavailableTitle"));
  }, [hasFailed, t]);
  return (
    <OrderChatButton
      hasUnread={hasUnread}
      unreadLabel={t("unreadCountLabel", { count: unreadCount })}
      disabled={isOpening}
      onClick={open}
    />
  );
}
