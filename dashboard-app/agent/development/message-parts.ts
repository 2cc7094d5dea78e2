/*
 * Small builders from which the chats are written as nested calls: part builders give single parts
 * or pairs, and asked and answered flatten them into one message. Ids come from one counter of the
 * module.
 */
import type { AgentOpenFile } from "../files/agent-files";
import type { AgentMessage, AgentPart, AgentToolPart } from "../turns/agent-message";

/**
 * Nine minutes, counted from the now that is passed in.
 */
const APPROVAL_LIFETIME_MS = 9 * 60_000;

/**
 * Never reset, so ids stay distinct across fixtures built in one page. Arguments run first: a call
 * may be fixture-call-1 and its message fixture-message-2.
 */
let count = 0;
const nextId = (kind: string) => {
  count += 1;
  return `fixture-${kind}-${count}`;
};

/**
 * One level of nesting is allowed, because awaited returns two parts.
 */
type Parts = readonly (AgentPart | readonly AgentPart[])[];

const message = (role: "user" | "assistant", parts: Parts): AgentMessage => ({
  id: nextId("message"),
  role,
  parts: parts.flat(),
});

export const asked = (...parts: Parts) => message("user", parts);
export const answered = (...parts: Parts) => message("assistant", parts);
export const said = (text: string): AgentPart => ({ type: "text", text });

const toolPart = (tool: string, rest: Omit<AgentToolPart, "type" | "toolCallId">) =>
  ({ type: `tool-${tool}`, toolCallId: nextId("call"), ...rest }) as AgentPart;

/** A call that has been carried out. */
export const used = (tool: string, input: object, output: object) =>
  toolPart(tool, { state: "output-available", input, output });

export const failed = (tool: string, input: object, errorText: string) =>
  toolPart(tool, { state: "output-error", input, errorText });

/** A call that waits for the user, with what binds his answer to it. */
export function awaited(tool: string, input: object, now: Date): AgentPart[] {
  // Both parts must carry this id, as it links the binding to its call.
  const approvalId = nextId("approval");
  const expiresAt = new Date(now.getTime() + APPROVAL_LIFETIME_MS).toISOString();
  return [
    { type: "data-approval-binding", data: { approvalId, argumentsHash: "0".repeat(64), expiresAt } },
    toolPart(tool, { state: "approval-requested", input, approval: { id: approvalId } }),
  ];
}

/** A file that the user has sent. */
export const attached = ({ fileId, filename, mediaType, sizeBytes }: AgentOpenFile): AgentPart => ({
  type: "data-attachment",
  data: { fileId, filename, mediaType, sizeBytes },
});
