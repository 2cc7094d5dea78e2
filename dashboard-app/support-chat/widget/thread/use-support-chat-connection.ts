/*
 * Ties a support connection to the life of a component. The connection is built from the inputs
 * and the session context, started while active, and read as an external store; its state is
 * returned together with the methods a view needs. From that state the hook also works out the
 * counterpart to show, and it acknowledges messages while they are visible.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo, useSyncExternalStore } from "react";
import { chatQueryKeys } from "#app/support-chat/client";
import { useSupportChatContext } from "../session";
import { createSupportConnection } from "./support-connection";
import { resolveSupportCounterpart } from "./support-people";

export type SupportConnectionInputs = {
  displayName: string;
  /**
   * Starts and stops the connection without building a new one, unlike a change of user, name or
   * conversation.
   */
  active: boolean;
  /** On the screen: what arrives counts as read. */
  visible: boolean;
  userId: string;
  conversationId?: string | undefined;
  aiPendingSeed?: number | undefined;
  aiFirstResponder: boolean;
  fallbackAgentName: string;
  fallbackAiName: string;
  fallbackVisitorName: string;
};

/** One conversation with support, for as long as its screen is there. */
export function useSupportChatConnection(inputs: SupportConnectionInputs) {
  const { displayName, active, visible, userId, conversationId, aiPendingSeed, aiFirstResponder } = inputs;
  const { fallbackAgentName, fallbackAiName, fallbackVisitorName: visitorName } = inputs;
  const { clients, session, config, getGatewayOptions } = useSupportChatContext();
  const queryClient = useQueryClient();
  // Everything the connection is built from is a dependency, so a change makes a new one and the
  // effect below stops the old. Inputs that change often do not belong here.
  const connection = useMemo(
    () =>
      createSupportConnection({
        clients,
        session,
        getGatewayOptions,
        reportRealtimeError: config.reportRealtimeError,
        conversationId,
        source: config.source,
        userId,
        displayName,
        visitorName,
        aiFirstResponder,
        aiPendingSince: aiPendingSeed,
      }),
    [
      clients,
      session,
      config,
      getGatewayOptions,
      conversationId,
      userId,
      displayName,
      visitorName,
      aiFirstResponder,
      aiPendingSeed,
    ],
  );
  // Subscribe and getSnapshot are handed over bare, as are start and stop, so they must not rely
  // on being called on the connection.
  const state = useSyncExternalStore(connection.subscribe, connection.getSnapshot);

  useEffect(() => {
    if (!active) return;
    connection.start();
    return connection.stop;
  }, [active, connection]);

  // Messages with a local status are passed over, so one that is still only local does not set off
  // an acknowledgement.
  const last = state.messages.findLast(({ localStatus }) => !localStatus)?.id;
  useEffect(() => {
    // Runs again for each new last message and when the chat becomes visible, so what came in
    // unseen is acknowledged then.
    if (!visible || !last) return;
    connection
      .acknowledge()
      .then(() => queryClient.invalidateQueries({ queryKey: chatQueryKeys.supportConversations("").slice(0, 2) }));
  }, [visible, last, connection, queryClient]);

  const { messages, conversation, ownActorKey } = state;
  // Computed again only when one of its inputs changes, so the counterpart keeps its identity over
  // other renders.
  const counterpart = useMemo(
    () =>
      resolveSupportCounterpart({
        participants: conversation?.participants ?? [],
        assignedToActorKey: conversation?.assignedToActorKey ?? "",
        messages,
        ownActorKey,
        aiFirstResponder,
        fallbackAgentName,
        fallbackAiName,
      }),
    [conversation, messages, ownActorKey, aiFirstResponder, fallbackAgentName, fallbackAiName],
  );
  // Trying again is the same as starting, so start has to cope with being called on a connection
  // that was started before.
  const { sendMessage, loadOlder, start: retry } = connection;
  return { ...state, counterpart, sendMessage, loadOlder, retry };
}

export type SupportChat = ReturnType<typeof useSupportChatConnection>;
