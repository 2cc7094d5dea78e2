import { create } from "zustand";
import { registerSessionCache } from "../session-state/session-clean-up";

/** `closed` only while nothing of the widget's panel is on the screen or waiting behind its button. */
export type SupportWidgetState = "open" | "closed" | "minimized";

/** An order that a message to support is about. */
export type ChatOrderContext = { orderId: string; label: string; statusLabel: string };

/** One of the workspace's own conversations, or the one about an order. */
export type WorkspaceConversationTarget = { conversationId: string } | { orderId: string };

/** What the widget shows when it opens. */
export type SupportWidgetRequest =
  | { home: true }
  | { conversationId: string }
  | { orderContext: ChatOrderContext }
  | { workspaceConversation: WorkspaceConversationTarget }
  /** Begins a message to support. */
  | { draft: string };

/** The order behind a shared link: its page offers a chat with the fleet instead of support. */
export type SharedOrderChatTarget = { shareToken: string; brand: { name: string; color: string } };

/** Fired at the window whenever somebody asks for the widget. */
export const SUPPORT_WIDGET_OPEN_EVENT = "trovela:open-support-widget";

type WidgetBus = {
  state: SupportWidgetState;
  unread: number;
  /** The latest wish counts; the panel takes it when it opens. */
  request: SupportWidgetRequest | null;
  sharedOrder: SharedOrderChatTarget | null;
};

const initial: WidgetBus = { state: "closed", unread: 0, request: null, sharedOrder: null };
const useWidgetBus = create<WidgetBus>()(() => initial);

// A wish or a count of the last user is nobody else's business. The widget itself tells its state.
registerSessionCache(() => useWidgetBus.setState({ unread: 0, request: null }));

/** Opens the widget from any screen. Where there is none (`supportChat` of the platform), nothing happens. */
export function openSupportWidget(request: SupportWidgetRequest = { home: true }): void {
  useWidgetBus.setState({ request });
  window.dispatchEvent(new Event(SUPPORT_WIDGET_OPEN_EVENT));
}

export const useSupportWidgetState = (): SupportWidgetState => useWidgetBus(({ state }) => state);
export const useSupportUnread = (): number => useWidgetBus(({ unread }) => unread);
export const useSharedOrderChatTarget = (): SharedOrderChatTarget | null =>
  useWidgetBus(({ sharedOrder }) => sharedOrder);

const isForWorkspace = (request: SupportWidgetRequest) => "workspaceConversation" in request;

/** What support's own conversations are asked to show. */
export const usePendingSupportRequest = (): Exclude<SupportWidgetRequest, { workspaceConversation: unknown }> | null =>
  useWidgetBus(({ request }) => (request && !("workspaceConversation" in request) ? request : null));

/** The workspace conversation that is asked for. */
export const usePendingWorkspaceConversation = (): WorkspaceConversationTarget | null =>
  useWidgetBus(({ request }) => (request && "workspaceConversation" in request ? request.workspaceConversation : null));

// For the widget itself.

export const publishSupportWidgetState = (state: SupportWidgetState): void => useWidgetBus.setState({ state });
export const publishSupportUnread = (unread: number): void => useWidgetBus.setState({ unread });

export const clearPendingSupportRequest = (): void => clearRequest((request) => !isForWorkspace(request));
export const clearPendingWorkspaceConversation = (): void => clearRequest(isForWorkspace);

function clearRequest(isMeant: (request: SupportWidgetRequest) => boolean): void {
  useWidgetBus.setState(({ request }) => (request && isMeant(request) ? { request: null } : {}));
}

/** Tells the widget of the page's shared order. Returns the function that takes it back. */
export function publishSharedOrderChatTarget(sharedOrder: SharedOrderChatTarget): () => void {
  useWidgetBus.setState({ sharedOrder });
  return () => useWidgetBus.setState((bus) => (bus.sharedOrder === sharedOrder ? { sharedOrder: null } : {}));
}
