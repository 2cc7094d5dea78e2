import type { UIMessage } from "ai";

/** A message of a chat with the agent: as it streams in, and as the platform keeps it. */
export type AgentMessage = UIMessage;
export type AgentPart = AgentMessage["parts"][number];

export type AgentToolState =
  | "input-streaming"
  | "input-available"
  | "approval-requested"
  | "approval-responded"
  | "output-available"
  | "output-error"
  | "output-denied";

/** One call of a tool. Inputs and outputs are unchecked. */
export type AgentToolPart = {
  type: `tool-${string}`;
  toolCallId: string;
  state: AgentToolState;
  input?: unknown;
  output?: unknown;
  errorText?: string;
  preliminary?: boolean;
  approval?: { id: string; approved?: boolean };
};

export const isAgentToolPart = (part: { type: string }): part is AgentToolPart => part.type.startsWith("tool-");

export const toolNameOf = ({ type }: Pick<AgentToolPart, "type">): string => type.slice("tool-".length);

export const messageText = ({ parts }: Pick<AgentMessage, "parts">): string =>
  parts.flatMap((part) => (part.type === "text" && part.text.trim() ? part.text : [])).join("\n\n");
