/*
 * Keeps the agent's shortcuts in two forms, one for `aria-keyshortcuts` and one for the eye, and
 * passes an intent from the panel store to the handlers of the place that shows the agent. No key
 * is bound here.
 */
import { useEffect, useRef } from "react";
import { useDispatchPanelStore } from "#app/session";

/** As assistive technology announces them. */
export const AGENT_SHORTCUTS = {
  togglePanel: "Meta+J Control+J",
  newChat: "Meta+Shift+O Control+Shift+O",
  attachFiles: "Meta+U Control+U",
  close: "Escape",
} as const;

export type AgentShortcutAction = keyof typeof AGENT_SHORTCUTS;

const LABELS: Record<AgentShortcutAction, [apple: string, elsewhere: string]> = {
  togglePanel: ["⌘J", "Ctrl+J"],
  newChat: ["⌘⇧O", "Ctrl+Shift+O"],
  attachFiles: ["⌘U", "Ctrl+U"],
  close: ["Esc", "Esc"],
};

export const agentShortcutLabel = (action: AgentShortcutAction, isApple: boolean): string =>
  LABELS[action][isApple ? 0 : 1];

export function isApplePlatform(): boolean {
  // There may be no `navigator` when rendering on a server; the labels then take the form for
  // other platforms.
  if (typeof navigator === "undefined") return false;
  return /mac|iphone|ipad/i.test(navigator.platform || navigator.userAgent);
}

type IntentHandlers = { onNewChat(): void; onSearchChats(): void };

/** Does what was asked of the agent from elsewhere, such as with a shortcut. */
export function useAgentIntent(handlers: IntentHandlers): void {
  const intent = useDispatchPanelStore((state) => state.agentIntent);
  const latest = useRef(handlers);
  // Handlers may be new in each render; through the ref the effect calls the latest ones while it
  // depends on the intent alone.
  latest.current = handlers;
  useEffect(() => {
    if (!intent) return;
    const taken = useDispatchPanelStore.getState().takeAgentIntent();
    if (taken === "new-chat") latest.current.onNewChat();
    else if (taken === "search-chats") latest.current.onSearchChats();
  }, [intent]);
}
