/*
 * Turns chats, join requests and notifications into rows of one shape, so that a list can show,
 * filter and sort them together. Chats pass through one function that also decides whether they
 * get a row at all; the user's own are built first, and the desk's fill in what is not there yet.
 * Merging the notifications comes after that, since it needs the finished chat rows to tell which
 * notices belong to one of them. Nothing here sorts the result or changes the rows handed in.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import type { DriverJoinRequest } from "#app/fleet/people/join-requests";
import {
  type ChatTranslator,
  type ConversationSort,
  conversationCounterparts,
  conversationPreviewText,
  conversationSort,
  conversationSummary,
  isPlaceholderParticipant,
  isTrue,
  unreadCountFor,
  workspaceViewer,
} from "#app/support-chat/messages";
import {
  type InboxNotification,
  isConversationChatNotification,
  type NotificationAction,
  notificationActionOf,
} from "#app/support-chat/notifications";
import { type Conversation, ConversationScope, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { joinFacts } from "#sdk/locale";

/**
 * Finer than the source: a row with source "chat" can be of kind "order", "team", "support" or
 * "email_review" too.
 */
export type InboxListItemKind = "chat" | "order" | "team" | "support" | "email_review" | "request" | "notification";

/** One row of an inbox: a chat, a notice, or a driver who looks for a fleet. */
export type InboxListItem = {
  id: string;
  source: "chat" | "request" | "notification";
  kind: InboxListItemKind;
  title: string;
  preview: string;
  /** When something last happened; time 0 when that is not known. */
  updatedAt: Date;
  participants: string[];
  statusBadge?: string;
  listTag?: string;
  isGroup: boolean;
  avatarUrl?: string;
  unreadCount?: number;
  orderId?: string;
  orderLabel?: string;
  /** An order e-mail that somebody has dealt with. */
  resolved?: boolean;
  requestId?: string;
  relatedNotifications?: InboxNotification[];
  /** Set when the user reads it for the dispatch desk. */
  actingActorKey?: string;
  /** A customer's question to the company that the user has not taken up yet. */
  isToJoin?: boolean;
  notification?: InboxNotification;
  notificationTarget?: NotificationAction;
};

/**
 * Typed to allow a sort without a kind; a chat of such a sort gets no row, even with
 * keepWhenEmpty.
 */
const KINDS: Record<ConversationSort, InboxListItemKind | undefined> = {
  order: "order",
  direct: "team",
  group: "team",
  support: "support",
  booking: "chat",
  email_review: "email_review",
  other: "chat",
};

/**
 * currentActorKey is the one for whom unread messages are counted, ownActorKeys are the further
 * keys that count as the user's side. With keepWhenEmpty an unused chat gets its row all the same.
 */
type ConversationItemOptions = {
  currentActorKey: string;
  ownActorKeys: readonly string[];
  translate: ChatTranslator;
  keepWhenEmpty?: boolean;
};

/**
 * Time 0 rather than now, so that a chat without any date sinks to the bottom of a list sorted by
 * newest first.
 */
const dateOf = (timestamp: Timestamp | undefined) => (timestamp ? timestampDate(timestamp) : new Date(0));

/** A chat as a row of the inbox; nothing for one that the platform has prepared and nobody has used. */
export function conversationInboxItem(
  conversation: Conversation,
  { currentActorKey, ownActorKeys, translate: t, keepWhenEmpty = false }: ConversationItemOptions,
): InboxListItem | undefined {
  const kind = KINDS[conversationSort(conversation)];
  if (!kind) return undefined;
  // When the desk's chats are read, currentActorKey is the desk's, so it is joined with the user's
  // own keys; the set drops it where it is among them already.
  const ownKeys = [...new Set([currentActorKey, ...ownActorKeys])];
  const counterparts = conversationCounterparts(conversation, ownKeys);
  const summary = conversationSummary(conversation, {
    currentActorKey,
    ownActorKeys,
    viewer: workspaceViewer(conversation, ownKeys),
    t,
  });
  const { hasPreview, isGroup, participantNames, badge, orderLabel } = summary;

  // A name of blanks counts as none, and so does the name of a placeholder.
  const hasNamedCounterpart = counterparts.some(
    (participant) => !isPlaceholderParticipant(participant) && participant.displayName.trim(),
  );
  const isPrepared = isTrue(conversation.attributes["ui.auto_created"]) || counterparts.some(isPlaceholderParticipant);
  // A chat without a preview still stays if it has a real counterpart with a name, even when it
  // was created automatically. It goes if it was prepared and has no such name, or if nobody else
  // is in it. The summary can hide a chat regardless of these two.
  const isUnused =
    summary.shouldHideFromInbox ||
    (!hasPreview && !hasNamedCounterpart && isPrepared) ||
    (!hasPreview && counterparts.length === 0);
  if (isUnused && !keepWhenEmpty) return undefined;

  const preview = conversationPreviewText(conversation, conversation.lastMessagePreview, {
    currentActorKey,
    ownActorKeys,
    t,
    group: isGroup,
  });
  // A group gets the empty text, which the spread below leaves out, so avatarUrl is either filled
  // or missing.
  const avatarUrl = isGroup
    ? ""
    : counterparts.find((participant) => !isPlaceholderParticipant(participant))?.avatarUrl.trim();
  const unreadCount = unreadCountFor(conversation, currentActorKey);
  const isOwnTeam = [ConversationScope.ORG_DM, ConversationScope.ORG_GROUP].includes(conversation.scope);
  const orderId = conversation.orderId.trim();
  // Optional fields are spread in only when they hold something, so a reader can test for their
  // presence. An e-mail review is the exception: it carries resolved even when that is false. The
  // date falls back from the last message to the last change and then to the creation.
  return {
    id: conversation.id,
    source: "chat",
    kind,
    title: summary.title,
    preview: preview || (conversation.lastMessageRedacted ? t("messageDeleted") : ""),
    updatedAt: dateOf(conversation.lastMessageAt ?? conversation.updatedAt ?? conversation.createdAt),
    participants: isGroup || kind === "order" ? participantNames : [],
    statusBadge: badge,
    listTag: kind === "order" || (kind === "team" && isOwnTeam) ? "" : badge,
    isGroup,
    ...(avatarUrl && { avatarUrl }),
    ...(unreadCount > 0 && { unreadCount }),
    ...(orderId && { orderId }),
    ...(orderLabel && { orderLabel }),
    ...(kind === "email_review" && { resolved: conversation.state === ConversationStatus.RESOLVED }),
  };
}

/**
 * Either list may be undefined, which counts as empty; the rows of the other are built all the
 * same.
 */
type WorkspaceChats = Record<"own" | "desk", readonly Conversation[] | undefined>;
type Actors = { actorKey: string; dispatchActorKey: string; ownActorKeys: readonly string[] };

/** The user's own chats, and those of the dispatch desk in which he does not take part himself. */
export function workspaceInboxItems(
  { own = [], desk = [] }: WorkspaceChats,
  { actorKey, dispatchActorKey, ownActorKeys }: Actors,
  translate: ChatTranslator,
): InboxListItem[] {
  // The empty array in place of undefined lets flatMap drop the chats that get no row.
  const toItem = (conversation: Conversation, currentActorKey: string) =>
    conversationInboxItem(conversation, { currentActorKey, ownActorKeys, translate }) ?? [];
  const ownItems = own.flatMap((conversation) => toItem(conversation, actorKey));
  // Taken from the finished rows, not from the chats: one that is in both lists but got no row as
  // the user's own can still appear as the desk's.
  const ownIds = new Set(ownItems.map(({ id }) => id));
  const deskItems = desk
    .filter(({ id }) => !ownIds.has(id))
    .flatMap((conversation) => toItem(conversation, dispatchActorKey))
    .map((item): InboxListItem => ({ ...item, actingActorKey: dispatchActorKey }));
  // Own rows come first whatever their time, so the order by date is left to the caller.
  return [...ownItems, ...deskItems];
}

/**
 * Texts that the caller can translate; the two optional ones fall back to English.
 */
type RequestTexts = { fallbackTitle?: string; preferredCity?: (city: string) => string; statusLabel: string };

/** A driver who looks for a fleet as a row of the inbox. */
export function joinRequestInboxItem(
  { id, driver, profile, updatedAt, createdAt }: DriverJoinRequest,
  {
    fallbackTitle = "Driver application",
    preferredCity = (city) => `Preferred city ${city}`,
    statusLabel,
  }: RequestTexts,
): InboxListItem {
  const [name, email] = [driver.name?.trim(), driver.email?.trim()];
  // The first that is not blank wins: a preferred city of "  " and a city of "Graz" give "Graz".
  // The country is the last resort.
  const city = [profile.preferredCity, profile.city, profile.country].map((text) => text?.trim()).find(Boolean);
  // The prefix keeps the row's id apart from those of chats and notices; requestId holds the bare
  // id. An empty updatedAt falls back to createdAt.
  return {
    id: `request:${id}`,
    source: "request",
    kind: "request",
    requestId: id,
    title: name || email || fallbackTitle,
    preview: joinFacts([city && preferredCity(city), email]),
    updatedAt: new Date(updatedAt || createdAt),
    participants: [],
    statusBadge: statusLabel,
    isGroup: false,
  };
}

function notificationInboxItem(
  notification: InboxNotification,
  notificationTarget: NotificationAction | null,
): InboxListItem {
  // A notice counts as one unread or has no count at all, and a target is set only where the
  // notice leads somewhere.
  return {
    id: `notification:${notification.id}`,
    source: "notification",
    kind: "notification",
    title: notification.title,
    preview: notification.body,
    updatedAt: new Date(notification.createdAt),
    participants: [],
    isGroup: false,
    ...(notification.unread && { unreadCount: 1 }),
    notification,
    ...(notificationTarget && { notificationTarget }),
  };
}

/** Adds the notices. One that only tells of a message belongs to its chat. */
export function mergeNotificationsIntoInbox(
  items: readonly InboxListItem[],
  notifications: readonly InboxNotification[],
): InboxListItem[] {
  // Only rows with source "chat" can take up notices.
  const chatIds = new Set(items.filter(({ source }) => source === "chat").map(({ id }) => id));
  const related = new Map<string, InboxNotification[]>();
  const others: InboxListItem[] = [];
  for (const notification of notifications) {
    const { data, channelId } = notification;
    const action = notificationActionOf(data, "dashboard");
    // Both have to hold, and the second is given the ids of the listed chats. What fails either
    // test gets a row of its own, so no notice is lost.
    if (action?.type === "conversation" && isConversationChatNotification(data, channelId, chatIds, "dashboard")) {
      const { conversationId } = action;
      // A chat's notices keep the order in which they were handed in.
      related.set(conversationId, [...(related.get(conversationId) ?? []), notification]);
    } else {
      others.push(notificationInboxItem(notification, action));
    }
  }
  const chats = items.map((item) => {
    const relatedNotifications = item.source === "chat" ? related.get(item.id) : undefined;
    if (!relatedNotifications) return item;
    const { unreadCount: ownUnread = 0, ...fields } = item;
    // The larger number, not the sum, as a notice can tell of a message that the chat has already
    // counted: 2 unread messages and 1 unread notice make 2, while no count and 2 unread notices
    // make 2 as well.
    const unreadCount = Math.max(ownUnread, relatedNotifications.filter(({ unread }) => unread).length);
    // The old count was taken out of the fields above, so the row has none when both are 0.
    return { ...fields, relatedNotifications, ...(unreadCount > 0 && { unreadCount }) };
  });
  return [...chats, ...others];
}
