import { useAgentConversation } from "../sessions/agent-conversation";
import { INVALID_RESULT } from "../tools/activity";
import { AgentActivityLine } from "../tools/agent-activity-line";
import type { AgentToolPart } from "../turns/agent-message";

export type ApprovalProps = { part: AgentToolPart; approvalId: string };

/** In the place of a change that cannot be told: nobody approves it blind. */
export function InvalidApproval() {
  const { say } = useAgentConversation();
  return <AgentActivityLine label={say({ key: INVALID_RESULT.labelKey })} state="error" />;
}
