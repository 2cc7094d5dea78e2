import { useReducer } from "react";
import type { WorkspaceConversationTarget } from "#app/runtime/support-widget";
import type { ChatOrderContext } from "#app/support-chat/messages";
import type { HelpIndexEntry } from "../help/help-source";

export type SupportPanelView =
  | { name: "home" | "messages" | "help" | "news" }
  /** A question that has not been asked yet. */
  | { name: "ask"; orderContext?: ChatOrderContext | undefined; draft?: string | undefined }
  | { name: "conversation"; conversationId: string; aiPendingSeed?: number | undefined }
  | { name: "workspace"; target: WorkspaceConversationTarget }
  | { name: "article"; entry: HelpIndexEntry };

export type PanelNavigation = {
  /** Never empty; the last view is shown. */
  stack: readonly SupportPanelView[];
  /** How the last change came about, for the way in which the view slides in. */
  direction: "none" | "push" | "pop";
  /** Rises with each change, so that an equal view slides in again. */
  navNonce: number;
};

export type PanelMove = { type: "push" | "replace" | "reset"; view: SupportPanelView } | { type: "back" };

/** Ids come from addresses and other screens. */
function normalizeView(view: SupportPanelView): SupportPanelView {
  if (view.name !== "conversation") return view;
  const conversationId = view.conversationId.trim();
  return conversationId ? { ...view, conversationId } : { name: "messages" };
}

export function movePanel(navigation: PanelNavigation, move: PanelMove): PanelNavigation {
  const { stack } = navigation;
  const navNonce = navigation.navNonce + 1;
  if (move.type === "back") {
    return stack.length > 1 ? { stack: stack.slice(0, -1), direction: "pop", navNonce } : navigation;
  }
  const view = normalizeView(move.view);
  if (move.type === "push") return { stack: [...stack, view], direction: "push", navNonce };
  const kept = move.type === "replace" ? stack.slice(0, -1) : [];
  return { stack: [...kept, view], direction: "none", navNonce };
}

/** Where the panel is, and the ways to go on and back. */
export function useSupportPanelNavigation(initial: SupportPanelView) {
  const [navigation, move] = useReducer(movePanel, initial, (view) => ({
    stack: [normalizeView(view)],
    direction: "none" as const,
    navNonce: 0,
  }));
  const { stack } = navigation;
  return {
    ...navigation,
    current: stack.at(-1) ?? initial,
    depth: stack.length,
    canGoBack: stack.length > 1,
    push: (view: SupportPanelView) => move({ type: "push", view }),
    replace: (view: SupportPanelView) => move({ type: "replace", view }),
    back: () => move({ type: "back" }),
    reset: (view: SupportPanelView) => move({ type: "reset", view }),
  };
}
