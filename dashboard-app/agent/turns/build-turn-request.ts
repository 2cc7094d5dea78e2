/*
 * Builds the path, headers and body of one turn. An answered approval in the chosen message takes
 * precedence; only without one is the message itself sent as text, files and draft edits. The
 * surface context, thread id and finished body are each checked by the SDK, so invalid data throws
 * before a request exists.
 */
import {
  AGENT_SESSION_FILE_PREFIX,
  AGENT_TEXT_FOR_FILES_ALONE,
  type AgentExecutionMode,
  type AgentSurfaceContext,
  type AgentTurnRequest,
  agentThreadIdSchema,
  agentTurnRequestSchema,
  type IntakeDraftEdit,
  parseAgentSurfaceContext,
} from "#sdk/agent";
import { type AgentMessage, messageText } from "./agent-message";
import { answeredApprovalOf, approvalBindingsOf } from "./approvals-of-message";

type TurnSource = {
  threadId: string;
  /** The message that the chat names; without one, the last. */
  messageId?: string | undefined;
  messages: readonly AgentMessage[];
  trigger: "submit-message" | "regenerate-message";
  context: AgentSurfaceContext;
  /** Asked only for a message: no other turn takes them along. */
  draftEdits?: () => readonly IntakeDraftEdit[];
  executionMode?: AgentExecutionMode;
  locale?: string | undefined;
};

export type PreparedTurn = { path: string; headers: Record<string, string>; body: AgentTurnRequest };

/** What is sent to the agent: the user's newest message, or his answer to one approval. */
export function buildDispatchAgentTurnRequest(source: TurnSource): PreparedTurn {
  const { threadId, messageId, messages, trigger, locale } = source;
  // Thrown as a code that the turn error keys translate, here to `retryUnavailable`.
  if (trigger === "regenerate-message") throw new Error("dispatch_agent_retry_unavailable");
  const context = parseAgentSurfaceContext(source.context);
  // An id that matches no message falls back to the last one, just as a missing id does.
  const message = messages.find(({ id }) => id === messageId) ?? messages.at(-1);
  if (!message) throw new Error("dispatch_agent_retry_unavailable");
  const body = agentTurnRequestSchema.parse(
    approvalTurnFromMessage(message, context) ?? messageTurn(message, context, source),
  );
  // The idempotency key comes from the message or approval id, so building the same turn again
  // gives the same key.
  return {
    path: `/api/fleet/dispatch-agent/threads/${agentThreadIdSchema.parse(threadId)}/turns`,
    headers: {
      accept: "text/event-stream",
      ...(locale && { "accept-language": locale }),
      "idempotency-key": body.kind === "message" ? body.clientTurnId : body.approvalId,
    },
    body,
  };
}

function approvalTurnFromMessage(message: AgentMessage, uiContext: AgentSurfaceContext) {
  const answered = answeredApprovalOf(message);
  if (!answered) return undefined;
  const { id: approvalId, approved } = answered.approval;
  // The arguments hash is taken from the binding that came with the message, not computed here.
  // Without a binding for this approval the turn is refused, not sent without a hash.
  const binding = approvalBindingsOf(message).get(approvalId);
  if (!binding) throw new Error("The server-issued dispatch approval binding is missing");
  return { kind: "approval", approvalId, approved, argumentsHash: binding.argumentsHash, uiContext };
}

function messageTurn(
  message: AgentMessage,
  uiContext: AgentSurfaceContext,
  { draftEdits, executionMode }: Pick<TurnSource, "draftEdits" | "executionMode">,
) {
  const intakeDraftEdits = draftEdits?.() ?? [];
  const fileIds = message.parts.flatMap((part) =>
    part.type === "file" && part.url.startsWith(AGENT_SESSION_FILE_PREFIX)
      ? part.url.slice(AGENT_SESSION_FILE_PREFIX.length)
      : [],
  );
  // Characters outside the allowed set become hyphens, so an id `a/b 1` is sent as `a-b-1`. A
  // message without text gets a fixed one, and empty lists are left out of the body.
  return {
    kind: "message",
    clientTurnId: message.id.replace(/[^A-Za-z0-9._:-]/g, "-"),
    text: messageText(message).trim() || AGENT_TEXT_FOR_FILES_ALONE,
    ...(executionMode === "automatic" && { executionMode }),
    ...(fileIds.length > 0 && { fileIds }),
    uiContext,
    ...(intakeDraftEdits.length > 0 && { intakeDraftEdits }),
  };
}
