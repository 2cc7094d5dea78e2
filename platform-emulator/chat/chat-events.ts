import { create, type DescMessage, type MessageInitShape, toJson } from "@bufbuild/protobuf";
import { buildChatInboxTopic, buildChatTopic, type ChatTopicKind } from "#sdk/gateway";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import type { Backend } from "../backend";
import { isActive, usersBehind } from "./chat-people";

const organizationsOf = ({ organizationId, participants }: Conversation) =>
  new Set([organizationId, ...participants.map((participant) => participant.organizationId)].filter(Boolean));

/** Tells everybody who has a conversation open. */
export function publishToConversation<Schema extends DescMessage>(
  { events }: Backend,
  conversation: Conversation,
  kind: ChatTopicKind,
  type: string,
  [schema, message]: [Schema, MessageInitShape<Schema>],
): void {
  for (const organizationId of organizationsOf(conversation)) {
    const data = toJson(schema, create(schema, message));
    events.publish(buildChatTopic(organizationId, conversation.id, kind), { type, data });
  }
}

/** Tells the inboxes in which a conversation is listed. */
export function publishToInboxes(backend: Backend, conversation: Conversation): void {
  for (const participant of conversation.participants.filter(isActive)) {
    for (const userId of usersBehind(backend, participant)) {
      backend.events.publish(buildChatInboxTopic(participant.organizationId, userId), {
        conversationId: conversation.id,
      });
    }
  }
}
