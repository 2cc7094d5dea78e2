/*
 * Collects the texts of a plan card through the conversation's say function; count feeds only the
 * label that shows all entries.
 */
import { useAgentConversation } from "../sessions/agent-conversation";
import type { AgentPlanLabels } from "./agent-plan-card";

export function useAgentPlanLabels(count: number): AgentPlanLabels {
  const { say } = useAgentConversation();
  // Phrase keys and result keys differ in spelling: "notRun" looks up plan.state.notRun but fills
  // not_run.
  const state = (name: string) => say({ key: `plan.state.${name}` });
  return {
    newValue: say({ key: "plan.newValue" }),
    showAll: say({ key: "plan.showAll", params: { count } }),
    showFewer: say({ key: "plan.showFewer" }),
    states: {
      done: state("done"),
      failed: state("failed"),
      not_run: state("notRun"),
      unknown: state("unknown"),
      running: state("running"),
    },
  };
}
