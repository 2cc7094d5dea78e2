/*
 * Wraps the fleet's pages and provides two contexts: a host whose slot keeps an agent session
 * across page changes, and a toggle for the agent panel. Whether the drawer is open lives in the
 * dispatch panel store; this component adds the keyboard shortcuts and the way back from the
 * agent's own page.
 */
import { type ComponentType, type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { AgentPanelToggleContext, AgentSessionHostContext, type AgentSessionHostValue } from "./agent-session-host";
import { agentShortcutForKeyEvent } from "./agent-shortcut";
import { useDispatchPanelStore } from "./dispatch-panel-store";

type AgentDrawerHostProps = {
  aiPage: boolean;
  drawerEnabled: boolean;
  /** Loaded when it is first opened, and kept from then on. */
  Drawer: ComponentType | undefined;
  children: ReactNode;
};

/** Gives the fleet's pages the agent: its drawer, its shortcuts, and conversations that outlast a page. */
export function AgentDrawerHost({ aiPage, drawerEnabled, Drawer, children }: AgentDrawerHostProps) {
  const { href } = useDashboardLocation();
  const router = useDashboardRouter();
  const isOpen = useDispatchPanelStore((state) => state.agentDrawerOpen);
  const isEnabled = drawerEnabled && Drawer !== undefined;

  const [hasBeenOpen, setHasBeenOpen] = useState(false);
  // Set during render, so React renders again at once; the `hasBeenOpen` test stops a loop. From
  // then on the drawer stays mounted when closed, until it is disabled or the agent's page is
  // shown.
  if (isEnabled && isOpen && !hasBeenOpen) setHasBeenOpen(true);

  const lastHref = useRef<string | null>(null);
  useEffect(() => {
    // Skips the agent's own page, so leaving it leads back to the page before.
    if (drawerEnabled && !aiPage) lastHref.current = href;
  }, [drawerEnabled, aiPage, href]);

  // Kept in state to stay one object for the component's life; `returnHref` reads the ref when
  // called and so is never stale.
  const [host] = useState<AgentSessionHostValue>(() => ({
    returnHref: () => lastHref.current,
    slot: { current: null },
  }));
  useEffect(
    () => () => {
      // Runs at unmount, since `host` never changes.
      host.slot.current?.dispose();
      host.slot.current = null;
    },
    [host],
  );

  const toggle = useCallback(() => {
    const store = useDispatchPanelStore.getState();
    if (!aiPage) return store.toggleAgentDrawer();
    // The session is handed off before the route changes, and the drawer is opened for the page
    // that follows.
    host.slot.current?.handOff();
    store.openAgentDrawer();
    router.push(host.returnHref() ?? "/fleet/dispatch");
  }, [aiPage, host, router]);

  useEffect(() => {
    if (!isEnabled) return;
    const act = (press: KeyboardEvent) => {
      const shortcut = agentShortcutForKeyEvent(press);
      if (!shortcut) return;
      press.preventDefault();
      if (shortcut === "togglePanel") return toggle();
      const store = useDispatchPanelStore.getState();
      store.requestAgentIntent("new-chat");
      // The agent's page needs just the intent; elsewhere the drawer has to open as well.
      if (!aiPage) store.openAgentDrawer();
    };
    document.addEventListener("keydown", act);
    return () => document.removeEventListener("keydown", act);
  }, [isEnabled, aiPage, toggle]);

  const panel = useMemo(
    () => (isEnabled ? { isOpen: isOpen && !aiPage, isPage: aiPage, toggle } : null),
    [isEnabled, isOpen, aiPage, toggle],
  );

  return (
    <AgentSessionHostContext value={host}>
      <AgentPanelToggleContext value={panel}>
        {children}
        {Drawer && isEnabled && !aiPage && hasBeenOpen && <Drawer />}
      </AgentPanelToggleContext>
    </AgentSessionHostContext>
  );
}
