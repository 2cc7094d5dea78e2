/*
 * Checks the rules of the inbox with plain objects and no rendering: how notices add to a chat's
 * unread count, what filter and search let through, and what a key does. Each table holds the
 * input and the expected result of its cases, and two small builders fill in the fields that a
 * case does not care about.
 */
import { expect, it } from "vitest";
import type { InboxNotification } from "#app/support-chat/notifications";
import { filterInboxItems, type InboxFilter } from "./inbox-filters";
import { type InboxListItem, mergeNotificationsIntoInbox } from "./inbox-item";
import { inboxKeyCommand } from "./inbox-keys";

/**
 * An order chat unless the case says otherwise; its time is 0, so nothing here depends on dates.
 */
const item = (fields: Partial<InboxListItem>): InboxListItem => ({
  id: "c1",
  source: "chat",
  kind: "order",
  title: "Möbelhof Tannwald",
  preview: "",
  updatedAt: new Date(0),
  participants: [],
  isGroup: false,
  ...fields,
});

/**
 * The channel is in capitals with blanks around it by default, so the merging has to work with
 * that spelling too.
 */
const notice = (id: string, conversationId: string, unread: boolean, channelId = " CHAT "): InboxNotification => ({
  id,
  kind: "chat.message_created",
  title: id,
  body: "",
  data: { conversationId },
  channelId,
  priority: "",
  deliveryStatus: "",
  createdAt: "2026-03-10T08:00:00Z",
  readAt: null,
  dismissedAt: null,
  unread,
});

// The columns are the chat's own count, the unread flag of each notice, and the count expected. In
// the first case 2 messages meet 1 unread notice and stay 2; in the last the field has to be
// missing, not 0.
it.each([
  ["more messages than notices", 2, [true, false, false], 2],
  ["notices alone", undefined, [true, true], 2],
  ["everything read", undefined, [false], undefined],
])("counts %s", (_, unreadCount, unread, expected) => {
  const chat = item(unreadCount === undefined ? {} : { unreadCount });
  const notices = unread.map((isUnread, index) => notice(`n${index}`, "c1", isUnread));
  // The extra notice names a chat that is not in the list, so it must come out as a row of its own
  // and leave the count of "c1" alone.
  const merged = mergeNotificationsIntoInbox([chat], [...notices, notice("other", "elsewhere", true)]);
  expect(merged.map(({ id }) => id)).toEqual(["c1", "notification:other"]);
  expect(merged[0]?.unreadCount).toBe(expected);
});

/**
 * One row for each path through the filter; "done" is the only one that is resolved.
 */
const items = [
  item({ id: "order", orderId: "E20B77" }),
  item({ id: "done", kind: "email_review", title: "Ellerkamp", resolved: true }),
  item({ id: "team", kind: "team", title: "Frühschicht", participants: ["Renate Fuchs"] }),
  item({ id: "notice", kind: "notification", source: "notification", title: "Rechnung" }),
];

// "done" is missing under "all" until the search names it. The search for the order has a blank, a
// "#" and small letters to get past, and "renate" is found among the participants, not in a title.
it.each<[InboxFilter, string, string[]]>([
  ["all", "", ["order", "team", "notice"]],
  ["orders", "", ["order", "done"]],
  ["all", "eller", ["done"]],
  ["all", " #e20b77", ["order"]],
  ["chats", "renate", ["team"]],
  ["dispatch", "", []],
])("filters by %s and '%s'", (filter, search, ids) => {
  expect(filterInboxItems(items, filter, search).map(({ id }) => id)).toEqual(ids);
});

// The fourth value tells whether the arrows scroll the messages: it stops ArrowDown on the page,
// but not on a row. Enter answers only in the split layout, and Escape on the page closes only a
// thread that stands alone.
it.each([
  ["j", "row", "split", false, "next"],
  ["j", "composer", "split", false, undefined],
  ["j", "page", "thread", false, undefined],
  ["ArrowDown", "page", "split", true, undefined],
  ["ArrowDown", "row", "split", true, "next"],
  ["Enter", "row", "list", false, undefined],
  ["Enter", "page", "split", false, "reply"],
  ["Escape", "composer", "thread", false, "leave-composer"],
  ["Escape", "page", "thread", false, "close-thread"],
  ["Escape", "page", "split", false, undefined],
] as const)("answers %s in %s (%s, scrolled: %s) with %s", (key, zone, mode, scrolls, command) => {
  expect(inboxKeyCommand(key, zone, mode, scrolls)).toBe(command);
});
