import { createContext, useContext } from "react";

/** Keeps the agent's conversations alive while they move between the drawer and the agent's own page. */
export type AgentSessionSlotEntry = {
  /** The next place that shows the conversation goes on with it. */
  handOff(): void;
  dispose(): void;
};

export type AgentSessionHostValue = {
  /** The fleet's page that was open before the agent's own. */
  returnHref(): string | null;
  slot: { current: AgentSessionSlotEntry | null };
};

export const AgentSessionHostContext = createContext<AgentSessionHostValue | null>(null);

export const useAgentSessionHost = (): AgentSessionHostValue | null => useContext(AgentSessionHostContext);

export type AgentPanelToggle = { isOpen: boolean; isPage: boolean; toggle(): void };

/** Lets the header open and close the agent; null where there is none. */
export const AgentPanelToggleContext = createContext<AgentPanelToggle | null>(null);
