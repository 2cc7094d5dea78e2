/*
 * Turns one approval id into the labels, flags and callbacks its buttons need. The conversation
 * context supplies which approval is being decided, which ones are current and when each ends, and
 * the callbacks hand the answer back to that same approvals object, so nothing is stored here.
 */
import { useAgentConversation } from "../sessions/agent-conversation";
import type { AgentPhrase } from "../tools/agent-phrase";
import type { AgentDecision } from "./agent-decision-actions";
import { approvalExpiry } from "./approval-expiry";

type Options = { approvalId: string; approve: AgentPhrase; askAgain: AgentPhrase; destructive?: boolean };

/** The buttons of one approval, as it stands now. */
export function useAgentDecision({ approvalId, approve, askAgain, destructive = false }: Options): AgentDecision {
  const { say, approvals, canSend } = useAgentConversation();
  const expiry = approvalExpiry(approvals.expiresAtMs.get(approvalId), approvals.clock);
  // The talk has gone on, and what was prepared then may no longer be right.
  const expired = expiry.expired || !approvals.currentIds.includes(approvalId);
  // Tested against undefined below, so 0 minutes would still give a notice, while an approval that
  // is no longer current gives none even if its time has not run out.
  const minutes = expired ? undefined : expiry.minutes;
  return {
    approveLabel: say(approve),
    denyLabel: say({ key: "approval.deny" }),
    busy: approvals.decidingId === approvalId,
    busyLabel: say({ key: "approval.deciding" }),
    destructive,
    expired,
    expiredLabel: say({ key: "approval.expired" }),
    expiryNotice: minutes === undefined ? undefined : say({ key: "approval.expiresIn", params: { minutes } }),
    askAgainLabel: say({ key: "approval.askAgain" }),
    canAskAgain: canSend,
    onApprove: () => approvals.decide(approvalId, true),
    onDeny: () => approvals.decide(approvalId, false),
    onAskAgain: () => approvals.askAgain(say(askAgain)),
  };
}
