/*
 * Takes a finished message along one fixed path: number and store it, refresh the conversation's
 * preview fields, mail it if the chat reviews an e-mailed order, count and notify, then publish.
 * Publishing comes last so that unread counts and preview are up to date by then. Nothing here
 * checks whether the sender may write; that has to happen before the call.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { CHAT_MESSAGE_CREATED } from "#sdk/gateway";
import { type Conversation, ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import { type Message, MessageKind } from "#sdk/gen/communications/v1/messages_pb";
import { type Participant, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { ChatMessageCreatedSchema } from "#sdk/gen/events/communications/v1/chat_events_pb";
import type { Backend } from "../backend";
import { notify } from "../notifications/notify";
import { publishToConversation, publishToInboxes } from "./chat-events";
import { isActive, usersBehind } from "./chat-people";

/** Files a message, counts it as unread for the others and tells them. */
export function postMessage(backend: Backend, conversation: Conversation, sender: Participant, message: Message): void {
  const { store, clock } = backend;
  const { id: conversationId, organizationId } = conversation;
  message.conversationId = conversationId;
  // The number follows from the conversation, so lastMessageSequence must be raised below before
  // another message is posted: after 7, this one gets 8.
  message.sequence = conversation.lastMessageSequence + 1n;
  message.version = 1n;
  // A time the caller has already set is kept.
  message.createdAt ??= timestampFromDate(clock.now());
  store.messages.put(message.id, message, conversationId);

  const preview = message.body?.text || message.attachments[0]?.fileName || "";
  conversation.lastMessagePreview = preview;
  conversation.lastMessageSenderActorKey = sender.actorKey;
  conversation.lastMessageRedacted = false;
  conversation.lastMessageSequence = message.sequence;
  conversation.lastMessageAt = conversation.updatedAt = message.createdAt;
  answerByEmail(backend, conversation, sender, message);
  const senders = usersBehind(backend, sender);
  // Starts with the people behind the sender, so they are not notified of their own message, and
  // somebody who stands behind two participants is told once.
  const told = new Set(senders);
  for (const participant of conversation.participants.filter(isActive)) {
    if (participant.actorKey === sender.actorKey) {
      participant.lastReadSequence = message.sequence;
      participant.unreadCount = 0;
      continue;
    }
    // Muted participants and system messages still count as unread; only the notification is left
    // out.
    participant.unreadCount += 1;
    if (participant.muted || message.type === MessageKind.SYSTEM) continue;
    for (const userId of usersBehind(backend, participant)) {
      if (told.has(userId)) continue;
      told.add(userId);
      const text: [string, string] = [sender.displayName, preview];
      notify(backend, userId, {
        kind: "chat.message_created",
        text: { de: text, en: text },
        data: { conversationId, organizationId: participant.organizationId },
      });
    }
  }
  publishToConversation(backend, conversation, "message", CHAT_MESSAGE_CREATED, [
    ChatMessageCreatedSchema,
    { organizationId, conversationId, message, occurredAt: message.createdAt },
  ]);
  publishToInboxes(backend, conversation);
}

/** Whoever has sent an order by e-mail reads the answer there. */
function answerByEmail(
  { deliver }: Backend,
  { scope, attributes }: Conversation,
  { role }: Participant,
  { body }: Message,
): void {
  if (scope !== ConversationScope.EMAIL_ORDER_REVIEW || role === ParticipantRole.CUSTOMER || !body?.text) return;
  // Without an extraction the empty object yields no customer, and no mail goes out.
  const { customer } = JSON.parse(attributes["email_intake.extraction"] ?? "{}") as { customer?: { email?: string } };
  const subject = `Re: ${attributes["email_intake.subject"] ?? ""}`;
  if (customer?.email) deliver({ to: customer.email, kind: "email", subject, text: body.text });
}
