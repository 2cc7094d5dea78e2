/*
 * Builds one list out of the stored conversations and notifications of a caller, and answers
 * listing, counting and read marking from it. No inbox item is stored: itemsOf makes the list anew
 * on each call, and markRead writes to the notification or the chat participants behind an item. A
 * change therefore shows only in a list built after it. The marking handlers publish to the
 * caller's inbox topic when their writes are done.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { buildChatInboxTopic } from "#sdk/gateway";
import type { InboxService } from "#sdk/gen/communications/v1/chat_services_pb";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import { CommunicationChannelKind, type InboxItem, InboxItemSchema } from "#sdk/gen/communications/v1/inbox_pb";
import type { Notification } from "#sdk/gen/communications/v1/notifications_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { ownParticipants } from "../chat/chat-people";
import { callerIn } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { notFound } from "../rpc/refusal";

const { CHAT, NOTIFICATION } = CommunicationChannelKind;

/** Chats and notices of one user in one list, newest first. */
export function inboxMethods({ store, clock, events }: Backend): Partial<ServiceImpl<typeof InboxService>> {
  const noticeItem = (notification: Notification) =>
    create(InboxItemSchema, {
      id: notification.id,
      kind: NOTIFICATION,
      unread: notification.unread,
      unreadCount: notification.unread ? 1 : 0,
      updatedAt: notification.createdAt,
      source: { case: "notification", value: notification },
    });

  const chatItem = (chat: Conversation, caller: Caller) => {
    // One caller may match several participants of a chat, so their counts are added: 2 and 3
    // unread give an item with 5. Without a match the sum stays 0.
    const unreadCount = ownParticipants(chat, caller).reduce((sum, own) => sum + own.unreadCount, 0);
    const source = { case: "chat" as const, value: chat };
    return create(InboxItemSchema, {
      id: chat.id,
      kind: CHAT,
      unread: unreadCount > 0,
      unreadCount,
      updatedAt: chat.lastMessageAt,
      source,
    });
  };

  function itemsOf(caller: Caller, kinds: readonly CommunicationChannelKind[], includeDismissed = false): InboxItem[] {
    // An empty list of kinds asks for both kinds.
    const wants = (kind: CommunicationChannelKind) => kinds.length === 0 || kinds.includes(kind);
    const notices = wants(NOTIFICATION) ? store.notifications.list(caller.userId) : [];
    const chats = wants(CHAT) ? store.conversations.list() : [];
    // Conversations are listed without an owner, so the participant filter is what keeps other
    // people's chats out. Dismissal concerns notices alone.
    const items = [
      ...notices.filter(({ dismissedAt }) => includeDismissed || !dismissedAt).map(noticeItem),
      ...chats.filter((chat) => ownParticipants(chat, caller).length > 0).map((chat) => chatItem(chat, caller)),
    ];
    // An item without a time, such as a chat with no last message, counts as 0 and sinks to the
    // end.
    const time = ({ updatedAt }: InboxItem) => (updatedAt ? timestampMs(updatedAt) : 0);
    return items.sort((one, other) => time(other) - time(one));
  }

  function markRead(caller: Caller, { id, kind }: InboxItem, isRead: boolean): void {
    const notification = kind === NOTIFICATION ? store.notifications.get(id) : undefined;
    if (notification) {
      notification.unread = !isRead;
      notification.readAt = isRead ? timestampFromDate(clock.now()) : undefined;
    }
    const chat = kind === CHAT ? store.conversations.get(id) : undefined;
    for (const own of chat ? ownParticipants(chat, caller) : []) {
      // Marking as unread does not bring back the old count: a chat with 7 unread messages, read
      // and then marked unread, has 1.
      own.unreadCount = isRead ? 0 : 1;
      // The read position moves only when the chat is read; marking it unread leaves the position
      // where it was.
      if (isRead && chat) own.lastReadSequence = chat.lastMessageSequence;
    }
  }

  /** The user's other windows show what is new, too. */
  const tellWindows = ({ organizationId, userId }: Caller) =>
    events.publish(buildChatInboxTopic(organizationId, userId), {});

  return {
    listInboxItems: (request, context) => {
      const caller = callerIn(context, request.organizationId);
      const { page, nextPageToken } = tokenPage(itemsOf(caller, request.kinds, request.includeDismissed), request);
      return { items: page, nextPageToken };
    },

    getUnreadSummary: ({ organizationId }, context) => {
      // A message is counted with its chat, not once more as the notice of it.
      const items = itemsOf(callerIn(context, organizationId), []).filter(
        ({ source }) => source.case !== "notification" || source.value.kind !== "chat.message_created",
      );
      // Adds up unread counts, not items: two chats with 3 and 1 unread messages make 4.
      const count = (kind: CommunicationChannelKind) =>
        items.filter((item) => item.kind === kind).reduce((sum, { unreadCount }) => sum + unreadCount, 0);
      const [chatUnread, notificationUnread] = [count(CHAT), count(NOTIFICATION)];
      return { totalUnread: chatUnread + notificationUnread, chatUnread, notificationUnread };
    },

    markItemRead: ({ organizationId, itemId, read }, context) => {
      const caller = callerIn(context, organizationId);
      // Looking only among the caller's own items also keeps him from marking those of others.
      // Dismissed notices are included, so they can still be marked. The second call rebuilds the
      // list, so the answer carries the new state.
      const find = () => itemsOf(caller, [], true).find(({ id }) => id === itemId);
      const item = find();
      if (!item) throw notFound("entry");
      markRead(caller, item, read);
      tellWindows(caller);
      return { item: find() };
    },

    markAllItemsRead: ({ organizationId, kinds }, context) => {
      const caller = callerIn(context, organizationId);
      // Items already read are left out, so their notices keep the earlier readAt. The answer
      // counts items, not messages: one chat with 10 unread messages adds 1.
      const unread = itemsOf(caller, kinds).filter((item) => item.unread);
      for (const item of unread) markRead(caller, item, true);
      if (unread.length > 0) tellWindows(caller);
      return { markedCount: unread.length };
    },
  };
}
