import { equals } from "@bufbuild/protobuf";
import type { ConversationPage } from "#app/support-chat/client";
import { unreadCountFor } from "#app/support-chat/messages";
import { type Conversation, ConversationSchema } from "#sdk/gen/communications/v1/conversations_pb";

/**
 * Chats as they stand now, read no further than something has changed. They stand by their last message, so news are on top,
 * and only what was unread further down may have been read since. The rest is as it was held.
 */
export async function* newsOf(
  pages: AsyncIterable<ConversationPage>,
  held: readonly Conversation[],
  actorKey: string,
): AsyncGenerator<ConversationPage> {
  const before = new Map(held.map((chat) => [chat.id, chat]));
  const read = new Set<string>();
  for await (const page of pages) {
    yield page;
    const { conversations } = page;
    for (const { id } of conversations) read.add(id);
    const isUnchanged = conversations.every((chat) => {
      const known = before.get(chat.id);
      return known && equals(ConversationSchema, known, chat);
    });
    const end = held.findIndex(({ id }) => id === conversations.at(-1)?.id);
    const below = held.slice(end + 1).filter(({ id }) => !read.has(id));
    if (end >= 0 && isUnchanged && below.every((chat) => unreadCountFor(chat, actorKey) === 0)) {
      yield { conversations: below, nextCursor: "" };
      return;
    }
  }
}
