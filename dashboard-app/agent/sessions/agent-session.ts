import { Chat } from "@ai-sdk/react";
import type { IntakeDraftEdit } from "#sdk/agent";
import type { AgentMessage } from "../turns/agent-message";
import { isAgentToolPart } from "../turns/agent-message";
import { answeredApprovalOf, shouldAutoSendApprovals } from "../turns/approvals-of-message";
import type { AgentTransportFactory, AgentTransportOptions } from "../turns/turn-transport";
import { intakeDraftEditsFromMessages } from "./intake-draft-edits";

export type FinishedTurn = { message: AgentMessage; threadId: string };

/** One open chat. It goes on while nobody looks at it. */
export type AgentSession = {
  readonly threadId: string;
  readonly chat: Chat<AgentMessage>;
  /** Calls that have moved the user's view, or must not do so any more. */
  readonly handledUiToolCalls: Set<string>;
  /** What the user has put right in drafts, as far as the agent has been told. */
  sentDraftEdits: Readonly<Record<string, IntakeDraftEdit>>;
  /** The platform knows this chat. */
  persisted: boolean;
  focusedApprovalId?: string | undefined;
  scroll?: number | undefined;
  /** Sends a turn that failed once more, as it was. */
  retry(): Promise<void>;
};

type NewSession = {
  threadId: string;
  messages: readonly AgentMessage[];
  isStored: boolean;
  createTransport: AgentTransportFactory;
  transport: AgentTransportOptions;
  onFinish(turn: FinishedTurn): void;
};

export function createAgentSession(options: NewSession): AgentSession {
  const { threadId, messages, isStored, createTransport, transport, onFinish } = options;
  const sentApprovals = new Set<string>();
  /** The message as it was when its decision went out. */
  let decided: AgentMessage | undefined;

  const chat = new Chat<AgentMessage>({
    id: threadId,
    messages: [...messages],
    transport: createTransport(transport),
    sendAutomaticallyWhen({ messages: current }) {
      const isDue = shouldAutoSendApprovals(current, sentApprovals);
      if (isDue) decided = structuredClone(current.at(-1));
      return isDue;
    },
    onFinish({ message, isError, isAbort }) {
      if (!isError) decided = undefined;
      if (!isError && !isAbort) session.persisted = true;
      onFinish({ message, threadId });
    },
  });

  const session: AgentSession = {
    threadId,
    chat,
    handledUiToolCalls: new Set(finishedCallsOf(messages)),
    sentDraftEdits: intakeDraftEditsFromMessages(messages),
    persisted: isStored,
    async retry() {
      // Something else was sent since: that is what failed.
      if (chat.lastMessage?.id !== decided?.id) decided = undefined;
      if (!decided) return chat.regenerate();
      // What had come of the answer comes again.
      const { id } = decided;
      const before = decided;
      chat.messages = chat.messages.map((message) => (message.id === id ? structuredClone(before) : message));
      return chat.sendMessage();
    },
  };
  return session;
}

const finishedCallsOf = (messages: readonly AgentMessage[]): string[] =>
  messages
    .flatMap(({ parts }) => parts)
    .flatMap((part) =>
      isAgentToolPart(part) && part.state === "output-available" && part.toolCallId ? part.toolCallId : [],
    );

export const isAnswering = ({ chat }: AgentSession): boolean =>
  chat.status === "submitted" || chat.status === "streaming";

/** The platform carries out what the user has approved, whether or not somebody waits for the answer. */
export function isCarryingOut(session: AgentSession): boolean {
  const message = session.chat.lastMessage;
  return isAnswering(session) && message?.role === "assistant" && isDecisionOpen(message);
}

export const isDecisionOpen = (message: AgentMessage): boolean =>
  answeredApprovalOf(message) !== undefined ||
  message.parts.some((part) => isAgentToolPart(part) && part.approval !== undefined && part.preliminary === true);
