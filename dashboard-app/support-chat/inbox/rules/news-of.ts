import { equals } from "@bufbuild/protobuf";
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { isRecord, type ToldChanges } from "#app/runtime";
import type { ConversationPage } from "#app/support-chat/client";
import { type Conversation, ConversationSchema } from "#sdk/gen/communications/v1/conversations_pb";

const lastAt = ({ lastMessageAt, createdAt }: Conversation) => {
  const at = lastMessageAt ?? createdAt;
  return at ? timestampMs(at) : 0;
};

/** As many pages as hold the chats with a message since a moment. */
export async function* pagesSince(
  pages: AsyncIterable<ConversationPage>,
  sinceMs: number,
): AsyncGenerator<ConversationPage> {
  for await (const page of pages) {
    yield page;
    const oldest = page.conversations.at(-1);
    if (oldest && lastAt(oldest) < sinceMs) return;
  }
}

/**
 * Chats as they stand now, read no further than something has changed. They stand by their last message, so news are on top; the
 * rest is as it was held.
 */
export async function* newsOf(
  pages: AsyncIterable<ConversationPage>,
  held: readonly Conversation[],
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
    if (end >= 0 && isUnchanged) {
      yield { conversations: held.slice(end + 1).filter(({ id }) => !read.has(id)), nextCursor: "" };
      return;
    }
  }
}

/** The chats that events of an inbox name; nothing where one of them doesn't say what has changed. */
export function namedChats(told: ToldChanges): string[] | undefined {
  const ids = new Set<string>();
  for (const payload of told ?? [undefined]) {
    const { conversationId, notificationId } = isRecord(payload) ? payload : {};
    if (typeof conversationId === "string" && conversationId) ids.add(conversationId);
    else if (!notificationId) return undefined;
  }
  return [...ids];
}

/** The list once some chats have been read anew; those that are no longer there have left it. */
export const withChats = (
  held: readonly Conversation[],
  ids: readonly string[],
  now: readonly Conversation[],
): Conversation[] =>
  [...held.filter(({ id }) => !ids.includes(id)), ...now].sort((one, other) => lastAt(other) - lastAt(one));
