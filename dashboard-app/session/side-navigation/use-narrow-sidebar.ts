import { useIsDesktopBreakpoint } from "#app/runtime";
import { useAgentPanelWidth } from "../fleet-panels/use-agent-panel-width";

/** Beside the agent's panel most windows leave a page little room. Its sidebar then stands collapsed, and can be opened. */
export function useNarrowSidebar() {
  const isAgentOpen = useAgentPanelWidth() > 0;
  const isNarrow = !useIsDesktopBreakpoint("(min-width: 1440px)") && isAgentOpen;
  return { collapsible: isNarrow, defaultCollapsed: isNarrow };
}
