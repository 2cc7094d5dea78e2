import { AGENT_APPROVAL_PART_TYPES, agentApprovalBindingSchema } from "#sdk/agent";
import { type AgentMessage, type AgentPart, type AgentToolPart, isAgentToolPart } from "./agent-message";

type ApprovalPart = AgentToolPart & { approval: { id: string; approved?: boolean } };

/** The calls of a message that change something, also those that automatic mode carries out without asking. */
export const changingPartsOf = ({ parts }: Pick<AgentMessage, "parts">): AgentToolPart[] =>
  parts.filter((part) => isAgentToolPart(part) && AGENT_APPROVAL_PART_TYPES.includes(part.type)) as AgentToolPart[];

const isApprovalPart = (part: AgentPart): boolean =>
  isAgentToolPart(part) && AGENT_APPROVAL_PART_TYPES.includes(part.type) && typeof part.approval?.id === "string";

/** The calls of a message that ask for an approval, or did. */
export const approvalPartsOf = ({ parts }: Pick<AgentMessage, "parts">): ApprovalPart[] =>
  parts.filter(isApprovalPart) as unknown as ApprovalPart[];

export function approvalBindingsOf({ parts }: Pick<AgentMessage, "parts">) {
  return new Map(
    parts.flatMap((part) => {
      if (part.type !== "data-approval-binding") return [];
      const binding = agentApprovalBindingSchema.safeParse((part as { data?: unknown }).data);
      return binding.success ? [[binding.data.approvalId, binding.data] as const] : [];
    }),
  );
}

/** The decision that goes out with the next turn: one at a time, the last one first. */
export const answeredApprovalOf = (message: Pick<AgentMessage, "parts">): ApprovalPart | undefined =>
  approvalPartsOf(message).findLast(
    ({ state, approval }) => state === "approval-responded" && typeof approval.approved === "boolean",
  );

/**
 * Whether the last message's decisions can be sent now. Each goes out once by itself: `sent` remembers the one that this
 * sends; another one of the same message follows when its turn has ended.
 */
export function shouldAutoSendApprovals(messages: readonly AgentMessage[], sent: Set<string>): boolean {
  const message = messages.at(-1);
  if (message?.role !== "assistant") return false;
  if (approvalPartsOf(message).some(({ state }) => state === "approval-requested")) return false;
  const answered = answeredApprovalOf(message);
  if (!answered || sent.has(answered.approval.id)) return false;
  sent.add(answered.approval.id);
  return true;
}
