/*
 * Joins the user to a support chat as soon as it is mounted, with a busy placeholder on screen
 * meanwhile. The effect sends the join through useChange, and the outcome reaches the parent as
 * onJoined or, after an error toast, as onFailed.
 */
import { useEffect, useEffectEvent } from "react";
import { useChange } from "#app/runtime/changes";
import { getChatConversation, joinSupportChat } from "#app/support-chat/client";
import { MembershipStatus } from "#sdk/gen/communications/v1/participants_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type SupportChatEntranceProps = {
  conversationId: string;
  organizationId: string;
  /** The names under which the user may take part. */
  ownActorKeys: readonly string[];
  /** The list then has the chat as one of the user's own. */
  onJoined: () => void;
  onFailed: () => void;
};

/** Whoever opens a customer's question takes part in it from then on. */
export function SupportChatEntrance({
  conversationId,
  organizationId,
  ownActorKeys,
  onJoined,
  onFailed,
}: SupportChatEntranceProps) {
  const t = useTranslations("dashboardInbox");
  const { mutateAsync } = useChange({
    send: (id: string) => joinSupportChat(id, organizationId),
    // Looks in the chat itself whether the join took hold: an active membership under one of
    // ownActorKeys counts, any other status gives undefined.
    ifUnanswered: async (id) => {
      const chat = await getChatConversation(id, organizationId, { includeParticipants: true });
      const hasJoined = chat?.participants.some(
        ({ actorKey, status }) => ownActorKeys.includes(actorKey) && status === MembershipStatus.ACTIVE,
      );
      return hasJoined ? chat : undefined;
    },
  });
  // As an effect event it stays out of the dependencies, so new callbacks from the parent don't
  // send the join again.
  const join = useEffectEvent(mutateAsync);
  const finish = useEffectEvent((hasJoined: boolean) => {
    if (hasJoined) return onJoined();
    toast.error(t("thread.supportJoinError"));
    onFailed();
  });
  useEffect(() => {
    // Drops the answer for a chat that was left before it came.
    let isOpen = true;
    join(conversationId).then(
      () => isOpen && finish(true),
      () => isOpen && finish(false),
    );
    return () => {
      isOpen = false;
    };
  }, [conversationId]);
  return <div aria-busy="true" className="h-full" />;
}
