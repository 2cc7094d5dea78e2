import { type ChatTransport, DefaultChatTransport } from "ai";
import { createHostFetch, getDashboardPlatform } from "#app/runtime";
import type { AgentExecutionMode, AgentSurfaceContext, IntakeDraftEdit } from "#sdk/agent";
import type { AgentMessage } from "./agent-message";
import { buildDispatchAgentTurnRequest, type PreparedTurn } from "./build-turn-request";

/** An address that never resolves: requests to it go through the host. */
const BRIDGE_ORIGIN = "https://dispatch-agent.invalid";

export type AgentTransportOptions = {
  context: () => AgentSurfaceContext;
  draftEdits?: () => readonly IntakeDraftEdit[];
  executionMode?: () => AgentExecutionMode;
  locale?: () => string | undefined;
  fetch?: typeof globalThis.fetch;
};

export type AgentTransportFactory = (options: AgentTransportOptions) => ChatTransport<AgentMessage>;

const modeOf = ({ body }: PreparedTurn): AgentExecutionMode | undefined =>
  body.kind === "message" ? (body.executionMode ?? "ask") : undefined;

/**
 * Carries turns to the agent. It remembers the last one: tried again, it is sent as it was, so that the platform knows it
 * and does nothing twice.
 */
export const createDispatchAgentTransport: AgentTransportFactory = ({
  context,
  draftEdits,
  executionMode = () => "ask",
  locale = () => document.documentElement.lang || undefined,
  fetch = (input, init) =>
    createHostFetch({
      destination: "api",
      network: getDashboardPlatform().network,
      sentinelOrigin: BRIDGE_ORIGIN,
    })(input, init),
}) => {
  let last: { threadId: string; turn: PreparedTurn } | undefined;

  function retried(threadId: string): PreparedTurn {
    if (last?.threadId !== threadId) throw new Error("dispatch_agent_retry_unavailable");
    const mode = modeOf(last.turn);
    if (mode && mode !== executionMode()) throw new Error("dispatch_agent_retry_mode_changed");
    return last.turn;
  }

  function prepared(threadId: string, messages: AgentMessage[], messageId: string | undefined): PreparedTurn {
    const turn = buildDispatchAgentTurnRequest({
      threadId,
      messageId,
      messages,
      trigger: "submit-message",
      context: context(),
      draftEdits,
      executionMode: executionMode(),
      locale: locale(),
    });
    // The same decision once more, after it could not be sent.
    const isRepeated =
      turn.body.kind === "approval" &&
      last?.threadId === threadId &&
      last.turn.body.kind === "approval" &&
      last.turn.body.approvalId === turn.body.approvalId;
    return isRepeated ? retried(threadId) : turn;
  }

  return new DefaultChatTransport<AgentMessage>({
    api: `${BRIDGE_ORIGIN}/api/fleet/dispatch-agent/threads/invalid/turns`,
    credentials: "omit",
    fetch: withAgentErrorCodes(fetch),
    prepareSendMessagesRequest({ id, messages, messageId, trigger }) {
      let turn: PreparedTurn;
      if (trigger === "regenerate-message") turn = retried(id);
      else {
        try {
          turn = prepared(id, messages, messageId);
        } catch (error) {
          // Trying again must not send the turn before this one.
          last = undefined;
          throw error;
        }
      }
      last = { threadId: id, turn };
      return { api: BRIDGE_ORIGIN + turn.path, headers: turn.headers, body: turn.body, credentials: "omit" };
    },
  });
};

/** The chat makes an answer's text its error: of a refusal, only the code is worth that, or else the message. */
export function withAgentErrorCodes(fetch: typeof globalThis.fetch): typeof globalThis.fetch {
  return async (input, init) => {
    const response = await fetch(input, init);
    if (response.ok) return response;
    const refusal = await response
      .clone()
      .json()
      .catch(() => null);
    const text = [refusal?.code, refusal?.message].find((field) => typeof field === "string");
    if (text === undefined) return response;
    const { status, statusText, headers } = response;
    return new Response(text, { status, statusText, headers });
  };
}
