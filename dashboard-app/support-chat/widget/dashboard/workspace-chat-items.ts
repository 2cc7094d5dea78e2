import type { InboxListItem, InboxListItemKind } from "#app/support-chat/inbox";
import type { WorkspaceConversationItem } from "../session";

/** Chats of a workspace; those with support the widget lists itself. */
export const WORKSPACE_CHAT_KINDS: readonly InboxListItemKind[] = ["chat", "order", "team"];

/** Rows of the inbox as the widget lists them. */
export const workspaceChatListItems = (
  items: readonly InboxListItem[],
  dispatchTag: string,
): WorkspaceConversationItem[] =>
  items
    .filter(({ kind }) => WORKSPACE_CHAT_KINDS.includes(kind))
    .map(({ id, kind, title, orderLabel, avatarUrl, isGroup, preview, updatedAt, unreadCount, actingActorKey }) => ({
      id,
      title,
      tag: actingActorKey ? dispatchTag : undefined,
      subtitle: kind === "order" && orderLabel !== title ? orderLabel : undefined,
      avatarUrl: avatarUrl ?? "",
      kind: kind === "order" ? "order" : isGroup ? "group" : "direct",
      preview,
      lastMessageAt: updatedAt.getTime() > 0 ? updatedAt : undefined,
      unreadCount: unreadCount ?? 0,
    }));
