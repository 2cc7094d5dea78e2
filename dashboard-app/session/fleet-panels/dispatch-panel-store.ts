/*
 * Holds which panels are open beside the page, an intent waiting for the agent, and the agent's
 * width. Components read and change it through one Zustand store, but only the width outlives a
 * reload. Each width, whether set by a caller or read back from storage, passes through the same
 * clamp, so the state stays within the limits.
 */
import { create } from "zustand";
import { persist } from "zustand/middleware";

export const MIN_AGENT_PANEL_WIDTH = 360;
export const MAX_AGENT_PANEL_WIDTH = 720;
const USUAL_AGENT_PANEL_WIDTH = 440;

export type DispatchLeftPanel = "orders" | "drivers" | "create-order";
export type AgentIntent = "new-chat" | "search-chats";

type DispatchPanelState = {
  leftPanel: DispatchLeftPanel | null;
  agentDrawerOpen: boolean;
  /** What the agent does as soon as somebody looks at it. */
  agentIntent: AgentIntent | null;
  agentPanelWidth: number;
  openLeftPanel(panel: DispatchLeftPanel): void;
  closeLeftPanel(): void;
  toggleLeftPanel(panel: DispatchLeftPanel): void;
  openAgentDrawer(): void;
  closeAgentDrawer(): void;
  toggleAgentDrawer(): void;
  requestAgentIntent(intent: AgentIntent): void;
  /** Gives the intent to whoever acts on it, once. */
  takeAgentIntent(): AgentIntent | null;
  setAgentPanelWidth(width: number): void;
};

export function clampAgentPanelWidth(width: unknown): number {
  // NaN has to be caught here, as it would pass through `Math.min` and `Math.max` unchanged.
  if (typeof width !== "number" || !Number.isFinite(width)) return USUAL_AGENT_PANEL_WIDTH;
  // Rounds first and then limits: 440.6 becomes 441, 200 becomes 360 and 1000 becomes 720.
  return Math.min(Math.max(Math.round(width), MIN_AGENT_PANEL_WIDTH), MAX_AGENT_PANEL_WIDTH);
}

/** Which panels stand beside the fleet's pages. The agent opens in place of the left panel. */
export const useDispatchPanelStore = create<DispatchPanelState>()(
  persist(
    (set, get) => ({
      leftPanel: null,
      agentDrawerOpen: false,
      agentIntent: null,
      agentPanelWidth: USUAL_AGENT_PANEL_WIDTH,
      // Leaves the agent's drawer as it is; only opening the agent clears the other side.
      openLeftPanel: (leftPanel) => set({ leftPanel }),
      closeLeftPanel: () => set({ leftPanel: null }),
      toggleLeftPanel: (panel) => set(({ leftPanel }) => ({ leftPanel: leftPanel === panel ? null : panel })),
      openAgentDrawer: () => set({ agentDrawerOpen: true, leftPanel: null }),
      closeAgentDrawer: () => set({ agentDrawerOpen: false }),
      toggleAgentDrawer: () => (get().agentDrawerOpen ? get().closeAgentDrawer() : get().openAgentDrawer()),
      requestAgentIntent: (agentIntent) => set({ agentIntent }),
      takeAgentIntent() {
        const { agentIntent } = get();
        // Clears the intent in the same synchronous call that reads it, so a second taker gets
        // null. With nothing waiting, no update is sent to subscribers.
        if (agentIntent !== null) set({ agentIntent: null });
        return agentIntent;
      },
      setAgentPanelWidth: (width) => set({ agentPanelWidth: clampAgentPanelWidth(width) }),
    }),
    {
      name: "trovela.dispatch-panel",
      partialize: ({ agentPanelWidth }) => ({ agentPanelWidth }),
      // Replaces the default merge, which would spread all stored keys over the state. A stored
      // `agentDrawerOpen` is thus ignored, and a missing or non-numeric width falls back to the
      // current one.
      merge(stored, current) {
        const { agentPanelWidth } = (stored ?? {}) as { agentPanelWidth?: unknown };
        const width = typeof agentPanelWidth === "number" ? agentPanelWidth : current.agentPanelWidth;
        return { ...current, agentPanelWidth: clampAgentPanelWidth(width) };
      },
    },
  ),
);
