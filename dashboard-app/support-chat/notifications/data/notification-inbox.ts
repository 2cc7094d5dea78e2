/*
 * Wraps the inbox and notification services in one object that lists notices, changes their state
 * and counts the unread ones. Each method first asks for the current scope, merges it into its
 * request and returns plain values instead of protobuf messages. The clients and the scope
 * function are passed in, and the shared instance at the end wires in the dashboard's own.
 */
import { type Client, createClient } from "@connectrpc/connect";
import { communicationsTransport, toIsoTimestamp } from "#app/runtime";
import { InboxService, NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";
import { CommunicationChannelKind } from "#sdk/gen/communications/v1/inbox_pb";
import type { Notification } from "#sdk/gen/communications/v1/notifications_pb";
import type { InboxNotification, NotificationSurface } from "../rules/inbox-notification";
import { currentNotificationScope, type NotificationScope } from "./notification-scope";

const { CHAT, NOTIFICATION } = CommunicationChannelKind;
const INBOX_KINDS = { chat: CHAT, notification: NOTIFICATION };
const PAGE_SIZE = 50;
/**
 * Used when a notice has no creation time, since `createdAt` must be a string:
 * "1970-01-01T00:00:00.000Z". Such a notice sorts as the oldest. The read and dismissed times may
 * stay null.
 */
const EPOCH = new Date(0).toISOString();

export type NotificationPage = { notifications: InboxNotification[]; nextCursor: string | null };
export type UnreadSummary = { totalUnread: number; chatUnread: number; notificationUnread: number };

export function toInboxNotification(notification: Notification): InboxNotification {
  const { id, kind, title, body, data, channelId, priority, deliveryStatus, unread } = notification;
  return {
    id,
    kind,
    title,
    body,
    data,
    channelId,
    priority,
    deliveryStatus,
    createdAt: toIsoTimestamp(notification.createdAt) ?? EPOCH,
    readAt: toIsoTimestamp(notification.readAt),
    dismissedAt: toIsoTimestamp(notification.dismissedAt),
    unread,
  };
}

/**
 * Naming just the methods in use lets a caller supply a small substitute instead of complete
 * service clients.
 */
type InboxClients = {
  surface: NotificationSurface;
  inbox: Pick<Client<typeof InboxService>, "listInboxItems" | "markItemRead" | "getUnreadSummary" | "markAllItemsRead">;
  notices: Pick<Client<typeof NotificationService>, "dismissNotification">;
  scopeOf: () => Promise<NotificationScope>;
};

type ListOptions = {
  limit?: number;
  cursor?: string;
  includeDismissed?: boolean;
  surface?: NotificationSurface;
  signal?: AbortSignal;
};

/** A user's notices: to list, read and dismiss them, and to know how many wait. */
export function createNotificationInbox({ surface: ownSurface, inbox, notices, scopeOf }: InboxClients) {
  return {
    async listNotifications({
      limit: pageSize = PAGE_SIZE,
      cursor: pageToken = "",
      includeDismissed = false,
      surface = ownSurface,
      signal,
    }: ListOptions = {}): Promise<NotificationPage> {
      // The scope is fetched anew for each call, so a switch of organization counts from the next
      // request on. An omitted cursor becomes "", which asks for the first page.
      const request = { ...(await scopeOf()), surface, pageSize, pageToken, includeDismissed, kinds: [NOTIFICATION] };
      const { items, nextPageToken } = await inbox.listInboxItems(request, { signal });
      // Items with another kind of source are dropped, so a page can be shorter than its limit. Go
      // by `nextCursor` to see whether more follows; it is null when the token is empty.
      return {
        notifications: items.flatMap(({ source }) =>
          source.case === "notification" ? toInboxNotification(source.value) : [],
        ),
        nextCursor: nextPageToken || null,
      };
    },

    // The two changes are separate requests, sent one after the other: if dismissing fails, the
    // read mark has already been sent. An omitted field is left alone, whereas false is sent and
    // reverses the state.
    async updateNotificationState(
      id: string,
      { read, dismissed }: { read?: boolean; dismissed?: boolean },
    ): Promise<InboxNotification> {
      const scope = await scopeOf();
      let result: Notification | undefined;
      if (read !== undefined) {
        const { item } = await inbox.markItemRead({ ...scope, itemId: id, kind: NOTIFICATION, read });
        if (item?.source.case === "notification") result = item.source.value;
      }
      if (dismissed !== undefined) {
        const { notification } = await notices.dismissNotification({ ...scope, notificationId: id, dismissed });
        // The later answer wins because it follows both changes; the notice from the read request
        // serves when this one brings none.
        result = notification ?? result;
      }
      // Reached when no answer held a notice, and also when neither `read` nor `dismissed` was
      // given, in which case no update was sent.
      if (!result) throw new Error("Notification inbox update response was invalid.");
      return toInboxNotification(result);
    },

    async getNotificationUnreadSummary(signal?: AbortSignal): Promise<UnreadSummary> {
      const request = { ...(await scopeOf()), surface: ownSurface };
      const { totalUnread, chatUnread, notificationUnread } = await inbox.getUnreadSummary(request, { signal });
      return { totalUnread, chatUnread, notificationUnread };
    },

    /** Tells how many were unread. */
    async markAllInboxItemsRead(kinds: readonly (keyof typeof INBOX_KINDS)[] = []): Promise<number> {
      // The keys "chat" and "notification" become enum values here, so callers need not import the
      // generated enum.
      const request = { ...(await scopeOf()), surface: ownSurface, kinds: kinds.map((kind) => INBOX_KINDS[kind]) };
      return (await inbox.markAllItemsRead(request)).markedCount;
    },
  };
}

export const notificationInbox = createNotificationInbox({
  surface: "dashboard",
  inbox: createClient(InboxService, communicationsTransport),
  notices: createClient(NotificationService, communicationsTransport),
  scopeOf: currentNotificationScope,
});
