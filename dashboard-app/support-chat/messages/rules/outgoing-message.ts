import type { ChatTimelineMessage } from "./timeline-message";

/** Carries the sender's own name of a message, by which he finds it again when the answer was lost. */
const CLIENT_KEY = "client.message_key";

export const clientKeyAttributes = (key: string): Record<string, string> => ({ [CLIENT_KEY]: key });

export const hasArrived = (messages: readonly ChatTimelineMessage[], key: string): boolean =>
  messages.some(({ attributes }) => attributes?.[CLIENT_KEY] === key);

/** The conversation with what is still being sent. A message that has arrived shows once, whoever heard of it first. */
export const withOutgoing = (
  messages: readonly ChatTimelineMessage[],
  outgoing: readonly ChatTimelineMessage[],
): ChatTimelineMessage[] => [
  ...messages,
  ...outgoing.filter(({ localId }) => localId !== undefined && !hasArrived(messages, localId)),
];
