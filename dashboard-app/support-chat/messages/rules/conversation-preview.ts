import { type Conversation, ConversationKind, ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import type { ChatTranslator } from "./author-label";
import { isSystemParticipant, unreadCountFor } from "./conversation-people";

type PreviewOptions = {
  currentActorKey: string;
  ownActorKeys?: readonly string[];
  t: ChatTranslator;
  group: boolean;
};

/** The last message in one line, with who wrote it where that is not clear. */
export function conversationPreviewText(
  { participants, lastMessageSenderActorKey }: Conversation,
  previewText: string,
  { currentActorKey, ownActorKeys = [], t, group }: PreviewOptions,
): string {
  const preview = previewText.trim();
  const senderKey = lastMessageSenderActorKey.trim();
  if (!preview || !senderKey) return preview;
  const sender = participants.find(({ actorKey }) => actorKey.trim() === senderKey);
  if (sender && isSystemParticipant(sender)) return preview;
  if ([currentActorKey, ...ownActorKeys].includes(senderKey)) return `${t("you")}: ${preview}`;
  const firstName = group ? sender?.displayName.trim().split(/\s+/)[0] : "";
  return firstName ? `${firstName}: ${preview}` : preview;
}

export type OrderChatUnread = { conversationId: string; count: number; preview: string };

const isChatOf = ({ scope, kind, orderId }: Conversation, wanted: string) =>
  orderId.trim() === wanted &&
  (scope === ConversationScope.ORDER || (kind === ConversationKind.ORDER && scope === ConversationScope.UNSPECIFIED));

/** Whether an order's customer takes part in its chat, as through its tracking link. */
export const hasCustomerWritten = (conversations: readonly Conversation[], orderId: string): boolean =>
  conversations.some(
    (conversation) =>
      isChatOf(conversation, orderId) &&
      conversation.lastMessageSequence > 0n &&
      conversation.participants.some(({ role }) => role === ParticipantRole.CUSTOMER),
  );

/** The chat of an order in which most is unread. */
export function findOrderChatUnread(
  conversations: readonly Conversation[],
  orderId: string,
  actorKey: string,
): OrderChatUnread | undefined {
  const wanted = orderId.trim();
  if (!wanted || !actorKey) return undefined;
  let found: OrderChatUnread | undefined;
  for (const conversation of conversations) {
    const { id, lastMessagePreview } = conversation;
    if (!isChatOf(conversation, wanted)) continue;
    const count = unreadCountFor(conversation, actorKey);
    if (count > (found?.count ?? 0)) found = { conversationId: id, count, preview: lastMessagePreview.trim() };
  }
  return found;
}

const ORDER_REFERENCE = /^order[\s:.\-–—]+#?([a-z\d][\w-]{1,64})$/i;

/**
 * The reference in a text such as "Order #E20B77". For conversations that name their order only in the title.
 * @public
 */
export const orderReferenceFromText = (text: string): string | undefined => ORDER_REFERENCE.exec(text)?.[1];
