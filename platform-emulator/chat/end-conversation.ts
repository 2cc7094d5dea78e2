/*
 * Writes a new state and time into a conversation, then publishes the change to the conversation
 * and to the inboxes. Both ending functions go through the same setter: one closes whatever
 * conversation it is given, the other first looks up the conversation an order came from and
 * checks its scope and organization.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { CHAT_CONVERSATION_STATE_CHANGED } from "#sdk/gateway";
import { type Conversation, ConversationScope, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { ChatConversationStateChangedSchema } from "#sdk/gen/events/communications/v1/chat_events_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { publishToConversation, publishToInboxes } from "./chat-events";
import { dispatchKey } from "./chat-people";

/** Nobody has to answer any more. */
export const endConversation = (backend: Backend, conversation: Conversation, changedByActorKey: string): void =>
  setConversationState(backend, conversation, ConversationStatus.RESOLVED, changedByActorKey);

export function setConversationState(
  backend: Backend,
  conversation: Conversation,
  state: ConversationStatus,
  changedByActorKey: string,
): void {
  // One time serves both updatedAt and the event, so the two agree.
  const now = timestampFromDate(backend.clock.now());
  conversation.state = state;
  conversation.updatedAt = now;
  const { organizationId, id: conversationId } = conversation;
  publishToConversation(backend, conversation, "state", CHAT_CONVERSATION_STATE_CHANGED, [
    ChatConversationStateChangedSchema,
    { organizationId, conversationId, state, changedByActorKey, occurredAt: now },
  ]);
  publishToInboxes(backend, conversation);
}

/** The review of an e-mail ends with the order that was made of it, and leads there. */
export function endOrderReview(backend: Backend, { id, organizationId, sourceConversationId }: Order): void {
  const conversation = backend.store.conversations.get(sourceConversationId);
  // An order whose source conversation is not found stops here too, since undefined has no scope.
  if (conversation?.scope !== ConversationScope.EMAIL_ORDER_REVIEW) return;
  if (conversation.organizationId !== organizationId) return;
  // Set before the conversation is closed, so the order id is already there when the state change
  // is published.
  conversation.attributes["email_intake.order_id"] = id;
  endConversation(backend, conversation, dispatchKey(organizationId));
}
