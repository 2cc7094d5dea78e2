/*
 * Brings support conversations into the shape the list draws and merges them with workspace
 * conversations, newest first. Each merged entry carries a `source`, which tells a reader which
 * kind of item it holds.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { type Conversation, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import type { WorkspaceConversationItem } from "../session";
import { supportActorKey } from "../thread";

export type SupportConversationItem = {
  id: string;
  status: ConversationStatus;
  lastMessagePreview: string;
  lastMessageAt: Date | undefined;
  unreadCount: number;
};

export type SupportConversationListEntry =
  { source: "support"; item: SupportConversationItem } | { source: "workspace"; item: WorkspaceConversationItem };

/** How a conversation stands, as a key below `supportChat.state`, and the colour of its dot. */
export const SUPPORT_STATES = {
  [ConversationStatus.UNSPECIFIED]: { label: "unknown", dot: "bg-trovela-grey-muted" },
  [ConversationStatus.ACTIVE]: { label: "active", dot: "bg-blue-text" },
  [ConversationStatus.LOCKED]: { label: "locked", dot: "bg-amber-text" },
  [ConversationStatus.RESOLVED]: { label: "resolved", dot: "bg-green-text" },
  [ConversationStatus.ARCHIVED]: { label: "archived", dot: "bg-trovela-grey-muted" },
} as const;

/**
 * The unread count is that of the user's own participant, found by the actor key that
 * `supportActorKey` gives for this conversation. A user who is not among the participants gets 0,
 * and a missing last message leaves the date undefined.
 */
export function toSupportConversationItem(conversation: Conversation, userId: string): SupportConversationItem {
  const { id, state, lastMessagePreview, lastMessageAt, participants } = conversation;
  const ownKey = supportActorKey(conversation, userId);
  return {
    id,
    status: state,
    lastMessagePreview,
    lastMessageAt: lastMessageAt && timestampDate(lastMessageAt),
    unreadCount: participants.find(({ actorKey }) => actorKey === ownKey)?.unreadCount ?? 0,
  };
}

/**
 * A conversation without a message counts as time 0, which puts it below those with a present-day
 * date. Entries with equal times keep their order, as the sort is stable, so support comes before
 * workspace there.
 */
const timeOf = ({ item }: SupportConversationListEntry) => item.lastMessageAt?.getTime() ?? 0;

/** Chats with support and with colleagues in one list, the latest first. */
export const mergeConversationLists = (
  support: readonly SupportConversationItem[],
  workspace: readonly WorkspaceConversationItem[],
): SupportConversationListEntry[] =>
  [
    ...support.map((item): SupportConversationListEntry => ({ source: "support", item })),
    ...workspace.map((item): SupportConversationListEntry => ({ source: "workspace", item })),
  ].sort((one, other) => timeOf(other) - timeOf(one));
