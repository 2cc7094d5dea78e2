/*
 * Checks how a held list of chats is brought up to date with little reading: page by page until
 * nothing differs, by the ids that events name, and by telling which ids those are. Chats are
 * written as short words, so that a case shows the lists before and after at a glance.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { pagesByToken, wholeList } from "#app/runtime";
import { ConversationSchema } from "#sdk/gen/communications/v1/conversations_pb";
import { namedChats, newsOf, withChats } from "./news-of";

/** Chats by their names; a "!" stands for something unread, a number for the time of the last message. */
const chats = (names: string) =>
  names
    .split(" ")
    .filter(Boolean)
    .map((name) => {
      // The unread count makes "e!" differ from "e" though both have the id "e", which is how a
      // case shows a changed chat.
      const participants = [{ actorKey: "user:me", unreadCount: name.endsWith("!") ? 1 : 0 }];
      // "c9!" gives 9 seconds, and a name without digits gives 0.
      const lastMessageAt = { seconds: BigInt(name.replace(/\D/g, "") || 0) };
      return create(ConversationSchema, { id: name.replace(/[!\d]/g, ""), participants, lastMessageAt });
    });

// Pages hold two chats. With "e! a" on top the first page differs, the second, "b c", does not, so
// reading ends after 2 and the rest comes from the held list. Where all are new, no page matches
// and all 3 are read.
it.each([
  { now: "a b c d e f", held: "a b c d e f", pages: 1, news: "nothing new" },
  { now: "e! a b c d f", held: "a b c d e f", pages: 2, news: "a message" },
  { now: "a c d e f", held: "a b c d e f", pages: 1, news: "one that is gone" },
  { now: "g h i j k l", held: "a b c", pages: 3, news: "nothing but new ones" },
])("reads $pages pages of chats for $news", async ({ now, held, pages }) => {
  const asked: string[] = [];
  const current = chats(now);
  const read = async (cursor: string) => {
    // Notes each page that is really fetched; chats filled in from the held list leave no trace
    // here.
    asked.push(cursor);
    const end = Number(cursor) + 2;
    return { conversations: current.slice(Number(cursor), end), nextCursor: end < current.length ? String(end) : "" };
  };
  const { conversations } = await wholeList("conversations", newsOf(pagesByToken(read), chats(held)));
  expect(conversations).toEqual(current);
  expect(asked).toHaveLength(pages);
});

// A chat that is asked for and does not come back, like "b", leaves the list. One that does come
// back takes its place by time, even when only its unread mark has changed.
it.each([
  { event: "a message", ids: ["c"], now: "c9!", after: "c9! a5 b4 d1!" },
  { event: "an old message that was read on the phone", ids: ["d"], now: "d1", after: "a5 b4 c2 d1" },
  { event: "a chat that somebody has left", ids: ["b"], now: "", after: "a5 c2 d1!" },
])("shows $event without reading the other chats", ({ ids, now, after }) => {
  expect(withChats(chats("a5 b4 c2 d1!"), ids, chats(now))).toEqual(chats(after));
});

// An id told twice counts once, and a payload that names only a notification is passed over. A
// payload that names neither, or no payloads at all, gives undefined, which is not the same as an
// empty list.
it.each([
  { told: [{ conversationId: "a" }, { conversationId: "a" }, { notificationId: "n" }], ids: ["a"] },
  { told: [{ conversationId: "a" }, {}], ids: undefined },
  { told: undefined, ids: undefined },
])("hears of $ids in $told", ({ told, ids }) => {
  expect(namedChats(told)).toEqual(ids);
});
