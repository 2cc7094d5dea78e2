import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { pagesByToken, wholeList } from "#app/runtime";
import { ConversationSchema } from "#sdk/gen/communications/v1/conversations_pb";
import { newsOf } from "./news-of";

/** Chats by their names; a "!" stands for something unread. */
const chats = (names: string) =>
  names.split(" ").map((name) => {
    const participants = [{ actorKey: "user:me", unreadCount: name.endsWith("!") ? 1 : 0 }];
    return create(ConversationSchema, { id: name.replace("!", ""), participants });
  });

it.each([
  { now: "a b c d e f", held: "a b c d e f", pages: 1, news: "nothing new" },
  { now: "e! a b c d f", held: "a b c d e f", pages: 2, news: "a message" },
  { now: "a c d e f", held: "a b c d e f", pages: 1, news: "one that is gone" },
  { now: "a b c d e f", held: "a b c d e f!", pages: 3, news: "an old one that was read elsewhere" },
  { now: "g h i j k l", held: "a b c", pages: 3, news: "nothing but new ones" },
])("reads $pages pages of chats for $news", async ({ now, held, pages }) => {
  const asked: string[] = [];
  const current = chats(now);
  const read = async (cursor: string) => {
    asked.push(cursor);
    const end = Number(cursor) + 2;
    return { conversations: current.slice(Number(cursor), end), nextCursor: end < current.length ? String(end) : "" };
  };
  const { conversations } = await wholeList("conversations", newsOf(pagesByToken(read), chats(held), "user:me"));
  expect(conversations).toEqual(current);
  expect(asked).toHaveLength(pages);
});
