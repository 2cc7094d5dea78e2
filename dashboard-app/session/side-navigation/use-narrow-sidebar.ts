import { useIsDesktopBreakpoint } from "#app/runtime";
import { useDispatchPanelStore } from "../fleet-panels/dispatch-panel-store";

/** Beside the agent's panel most windows leave a page little room. Its sidebar then stands collapsed, and can be opened. */
export function useNarrowSidebar() {
  const isAgentOpen = useDispatchPanelStore((state) => state.agentDrawerOpen);
  const isNarrow = !useIsDesktopBreakpoint("(min-width: 1440px)") && isAgentOpen;
  return { collapsible: isNarrow, defaultCollapsed: isNarrow };
}
