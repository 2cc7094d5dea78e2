import { useEffect, useEffectEvent } from "react";
import { joinSupportChat } from "#app/support-chat/client";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type SupportChatEntranceProps = {
  conversationId: string;
  organizationId: string;
  /** The list then has the chat as one of the user's own. */
  onJoined: () => void;
  onFailed: () => void;
};

/** Whoever opens a customer's question takes part in it from then on. */
export function SupportChatEntrance({ conversationId, organizationId, onJoined, onFailed }: SupportChatEntranceProps) {
  const t = useTranslations("dashboardInbox");
  const finish = useEffectEvent((hasJoined: boolean) => {
    if (hasJoined) return onJoined();
    toast.error(t("thread.supportJoinError"));
    onFailed();
  });
  useEffect(() => {
    let isOpen = true;
    joinSupportChat(conversationId, organizationId).then(
      () => isOpen && finish(true),
      () => isOpen && finish(false),
    );
    return () => {
      isOpen = false;
    };
  }, [conversationId, organizationId]);
  return <div aria-busy="true" className="h-full" />;
}
