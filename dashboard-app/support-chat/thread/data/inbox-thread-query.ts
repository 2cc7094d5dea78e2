/*
 * Defines the query that loads one conversation as a given actor sees it. The key is made of
 * organization, conversation and actor, so useInboxThread and deliverMessages meet at the same
 * cache entry, and a sent message written there appears in the open thread. The loading itself is
 * left to loadInboxThread, which calls back for the conversation first.
 */
import { queryOptions } from "@tanstack/react-query";
import { chatQueryKeys, getChatConversation, participantNames } from "#app/support-chat/client";
import { resolveChatAttachmentPolicy } from "#app/support-chat/messages";
import { type InboxThreadSnapshot, loadInboxThread } from "./load-inbox-thread";

type ChatSeat = { organizationId: string; conversationId: string; actorKey: string };

/** A conversation as somebody reads it who takes part under that name. */
export const inboxThreadQuery = ({ organizationId, conversationId, actorKey }: ChatSeat) =>
  queryOptions({
    queryKey: chatQueryKeys.threadBootstrap(organizationId, conversationId, actorKey),
    queryFn: ({ signal }): Promise<InboxThreadSnapshot> =>
      loadInboxThread(
        organizationId,
        actorKey,
        async (loading) => {
          const options = {
            includeParticipants: true,
            includePolicy: true,
            actorKey,
            ...(loading && { signal: loading }),
          };
          const conversation = await getChatConversation(conversationId, organizationId, options);
          // Throwing makes the query fail, so a missing conversation is never cached as an empty
          // thread.
          if (!conversation) throw new Error("Chat conversation not available");
          const policy = resolveChatAttachmentPolicy(conversation.policy);
          return { conversationId, conversation, policy, participants: participantNames(conversation) };
        },
        signal,
      ),
    meta: { silent: true },
  });
