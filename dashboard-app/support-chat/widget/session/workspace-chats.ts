import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import type { WorkspaceConversationTarget } from "#app/runtime/support-widget";

/** A chat of the user's own workspace, as the widget lists it. */
export type WorkspaceConversationItem = {
  id: string;
  title: string;
  tag?: string | undefined;
  subtitle?: string | undefined;
  avatarUrl: string;
  kind: "order" | "group" | "direct";
  preview: string;
  lastMessageAt: Date | undefined;
  unreadCount: number;
};

export type WidgetHeaderAction = {
  id: string;
  label: string;
  icon: LucideIcon;
  onSelect: () => void;
  closesPanel: boolean;
};

export type WorkspaceConversations = {
  items: readonly WorkspaceConversationItem[];
  loading: boolean;
  error: boolean;
  unreadCount: number;
  headerActions?: readonly WidgetHeaderAction[];
};

export const EMPTY_WORKSPACE_CONVERSATIONS: WorkspaceConversations = {
  items: [],
  loading: false,
  error: false,
  unreadCount: 0,
};

/** Who a workspace chat is with, for the widget's header. */
export type WorkspaceChatIdentity = {
  title: string;
  subtitle: string;
  avatarUrl: string;
  kind: WorkspaceConversationItem["kind"];
  actions: readonly WidgetHeaderAction[];
  /** What else can be done with the chat. */
  menu?: ReactNode;
};

export type WorkspaceConversationProps = {
  target: WorkspaceConversationTarget;
  open: boolean;
  onIdentityChange: (identity: WorkspaceChatIdentity | null) => void;
};

/** The chats of the workspace that a page shows in the widget besides those with support. */
export type WorkspaceChats = {
  useConversations: (enabled: boolean) => WorkspaceConversations;
  renderConversation: (props: WorkspaceConversationProps) => ReactNode;
};
