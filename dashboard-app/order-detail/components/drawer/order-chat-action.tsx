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
  const { unread, isBegun } = useOrderChatUnread(orderId);
  const { open, isOpening, hasFailed } = useOpenOrderChat(orderId);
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
