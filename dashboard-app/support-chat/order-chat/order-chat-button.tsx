/*
 * Draws an outlined button with a translated chat label and, while something is unread, a badge;
 * it keeps no state and hands clicks to its caller.
 */
import { MessageCircle } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

type OrderChatButtonProps = {
  /**
   * Alone decides whether the badge appears; `unreadLabel` is shown as given, without a check for
   * empty text.
   */
  hasUnread: boolean;
  onClick: () => void;
  unreadLabel: string;
  disabled?: boolean;
};

/** Leads to the people around an order. */
export function OrderChatButton({ hasUnread, onClick, unreadLabel, disabled }: OrderChatButtonProps) {
  const t = useTranslations("orderSheet.actions");
  return (
    <Button variant="outline" size="chat" disabled={disabled} onClick={onClick}>
      <MessageCircle aria-hidden="true" />
      {t("chat")}
      {hasUnread && (
        <span className="rounded-full bg-trovela-navy px-1.5 py-0.5 text-caps text-white leading-none">
          {unreadLabel}
        </span>
      )}
    </Button>
  );
}
