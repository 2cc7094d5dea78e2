/*
 * Builds the handlers through which users reach the support team, in two groups: one for
 * conversations and one for messages, which also takes in the shared order chat. Support handlers
 * that act for a user first resolve the caller from the request's context, and those that name an
 * existing conversation then look it up for that caller. New conversations and automatic replies
 * come from the support desk. Ratings of a whole conversation are kept in its attributes, while
 * feedback on single assistant messages is a list in `store.values` for each conversation and
 * user.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import {
  type SupportAiFeedback,
  SupportAiFeedbackRating,
  SupportAiFeedbackSchema,
} from "#sdk/gen/communications/v1/chat_service_pb";
import type { ConversationService, MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";
import { type Conversation, ConversationScope, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import {
  type MessageAttachment,
  MessageKind,
  MessageReleaseStatus,
  MessageSchema,
} from "#sdk/gen/communications/v1/messages_pb";
import { ConversationPolicySchema } from "#sdk/gen/communications/v1/policies_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { chatCallerIn, findConversation, ownParticipants } from "../chat/chat-people";
import { CHAT_POLICY } from "../chat/chat-policy";
import { postMessage } from "../chat/post-message";
import { invalid } from "../rpc/refusal";
import { sharedOrderChatMethods } from "./shared-order-chat";
import { answerVisitor, beginSupportConversation } from "./support-desk";

type Conversations = Partial<ServiceImpl<typeof ConversationService>>;
type Messages = Partial<ServiceImpl<typeof MessagingService>>;

/** What users do with the support team besides writing: begin a chat, and say how the help was. */
export function supportMethods(backend: Backend): { conversations: Conversations; messages: Messages } {
  const { store, clock, storage } = backend;

  // Finds the last listed conversation that can be continued. Chats of support cases have another
  // scope and resolved ones another state, so neither is reused; without a match the result is
  // undefined.
  const openQuestion = (caller: Caller) =>
    store.conversations
      .list(SUPPORT_ORGANIZATION_ID)
      .filter(
        (entry) =>
          entry.scope === ConversationScope.SUPPORT_ESCALATION &&
          entry.state === ConversationStatus.ACTIVE &&
          ownParticipants(entry, caller).length > 0,
      )
      .at(-1);

  // Adds the policy to a copy, so the stored conversation does not carry it. The copy is shallow:
  // participants and attributes are still the stored objects.
  const describe = (conversation: Conversation) => ({
    ...conversation,
    policy: create(ConversationPolicySchema, CHAT_POLICY),
  });

  // Conversation "c1" and user "u7" give "ai-feedback/c1/u7", so users do not see or overwrite
  // each other's feedback.
  const feedbackKey = (caller: Caller, conversationId: string) => `ai-feedback/${conversationId}/${caller.userId}`;
  const feedbackOf = (caller: Caller, conversationId: string) =>
    (store.values.get(feedbackKey(caller, conversationId)) ?? []) as Feedback[];

  return {
    conversations: {
      getSupportConversationDraftPolicy: () => ({ aiFirstResponderEnabled: true }),

      ensureSupportConversation: ({ organizationId, attributes, source }, context) => {
        const caller = chatCallerIn(context, organizationId);
        const known = openQuestion(caller);
        // Merges into the stored conversation: new values replace those of the same name, and the
        // others stay. `source` is recorded only when a conversation is created.
        if (known) Object.assign(known.attributes, attributes);
        const conversation =
          known ?? beginSupportConversation(backend, caller, { attributes: { ...attributes, source } });
        return { conversation: describe(conversation), created: !known };
      },

      // Unlike `ensureSupportConversation`, this begins a new conversation on every call, even if
      // the caller still has an open one.
      startSupportConversation: ({ organizationId, firstMessage, attributes, messageAttributes, ...sent }, context) => {
        const caller = chatCallerIn(context, organizationId);
        const text = firstMessage?.text.trim() ?? "";
        // Checked before the conversation is begun, so an empty request leaves none behind.
        // Whitespace counts as no text, but a file alone is enough.
        if (!text && sent.attachmentIds.length === 0) throw invalid("a message needs a text or a file");
        const conversation = beginSupportConversation(backend, caller, { attributes });
        const [author] = conversation.participants;
        if (!author) throw invalid("nobody asks");
        const { id: participantId, role, displayName, actorKey } = author;
        const attachments = sent.attachmentIds.map((id) => {
          // A file's details and its bytes are kept apart, the first under this key and the second
          // in the storage under the bare id. Both must be there before the file can be attached.
          const file = store.values.get(`support-file/${id}`) as
            | Pick<MessageAttachment, "fileName" | "mimeType" | "type">
            | undefined;
          const content = storage.read(id);
          if (!file || !content) throw invalid("a file has not arrived");
          const moderationState = MessageReleaseStatus.RELEASED;
          // The size is measured from the stored bytes instead of being taken from the request;
          // 1,024 bytes become `1024n`.
          return { ...file, id, bucketKey: id, sizeBytes: BigInt(content.byteLength), moderationState };
        });
        // One file makes the whole message an ATTACHMENT, even when it has a text as well.
        const message = create(MessageSchema, {
          id: sent.messageId,
          type: attachments.length > 0 ? MessageKind.ATTACHMENT : MessageKind.TEXT,
          body: { text },
          attachments,
          attributes: messageAttributes,
          actor: { participantId, role, displayName, actorKey },
        });
        postMessage(backend, conversation, author, message);
        // Comes after posting because the desk reads the language from the stored messages. A
        // message with files only passes an empty text, which matches no keyword and gets the
        // general question about the order.
        answerVisitor(backend, conversation, text);
        return { conversation: describe(conversation), message };
      },

      submitSupportConversationFeedback: ({ organizationId, conversationId, rating, comment }, context) => {
        const conversation = findConversation(backend, chatCallerIn(context, organizationId), conversationId);
        if (rating < 1 || rating > 5) throw invalid("a rating is 1 to 5");
        // Attributes hold strings, hence the conversion. A second rating replaces the first, and
        // an empty comment replaces an earlier one as well.
        conversation.attributes["feedback.rating"] = String(rating);
        conversation.attributes["feedback.comment"] = comment;
        return {};
      },
    },

    messages: {
      ...sharedOrderChatMethods(backend),

      listSupportAIFeedback: ({ organizationId, conversationId }, context) => {
        const caller = chatCallerIn(context, organizationId);
        // The result is not needed here; the call is made for its check that the caller may use
        // this conversation.
        findConversation(backend, caller, conversationId);
        return { feedback: feedbackOf(caller, conversationId).map((entry) => toFeedback(conversationId, entry)) };
      },

      submitSupportAIFeedback: (request, context) => {
        const { organizationId, conversationId, messageId, rating, reason, comment, resolvedConfirmed } = request;
        const caller = chatCallerIn(context, organizationId);
        findConversation(backend, caller, conversationId);
        // Ties the feedback to a message of this very conversation. An unknown message id yields
        // undefined and is refused in the same way.
        if (store.messages.get(messageId)?.conversationId !== conversationId) throw invalid("the message is unknown");
        // Leaves out the earlier entry for this message, so each message has at most one and a
        // changed rating moves to the end of the list.
        const others = feedbackOf(caller, conversationId).filter((entry) => entry.messageId !== messageId);
        const updatedAt = clock.now().toISOString();
        const given: Feedback = { messageId, rating, reason, comment, resolvedConfirmed, updatedAt };
        // No rating and no confirmation together take the feedback back. A confirmation without a
        // rating is still kept.
        const isWithdrawn = rating === SupportAiFeedbackRating.UNSPECIFIED && !resolvedConfirmed;
        store.values.set(feedbackKey(caller, conversationId), isWithdrawn ? others : [...others, given]);
        // Answers with what was sent, even if it has just been removed from the list.
        return { feedback: toFeedback(conversationId, given) };
      },
    },
  };
}

/**
 * The time is stored as an ISO string; `toFeedback` turns it into the timestamp that the message
 * type expects.
 */
type Feedback = Pick<SupportAiFeedback, "messageId" | "rating" | "reason" | "comment" | "resolvedConfirmed"> & {
  updatedAt: string;
};

const toFeedback = (conversationId: string, { updatedAt, ...fields }: Feedback) =>
  create(SupportAiFeedbackSchema, {
    ...fields,
    conversationId,
    updatedAt: timestampFromDate(new Date(updatedAt)),
  });
