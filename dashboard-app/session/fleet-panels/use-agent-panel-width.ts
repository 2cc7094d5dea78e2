import { useContext } from "react";
import { AgentPanelToggleContext } from "./agent-session-host";
import { useDispatchPanelStore } from "./dispatch-panel-store";

/** How much of the window the agent takes beside the page. Nothing where it is closed, and in workspaces that have none. */
export function useAgentPanelWidth(): number {
  const isOpen = useContext(AgentPanelToggleContext)?.isOpen;
  const width = useDispatchPanelStore((state) => state.agentPanelWidth);
  return isOpen ? width : 0;
}
