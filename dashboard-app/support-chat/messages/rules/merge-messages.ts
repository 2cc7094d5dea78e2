import type { ChatTimelineMessage } from "./timeline-message";

/** Two parts of one conversation as one, oldest first. Of a message that both have, the newer version stays. */
export function mergeChatMessages(
  current: readonly ChatTimelineMessage[],
  incoming: readonly ChatTimelineMessage[],
): ChatTimelineMessage[] {
  const byId = new Map(current.map((message) => [message.id, message]));
  for (const message of incoming) {
    const known = byId.get(message.id);
    if (!known || message.version >= known.version) byId.set(message.id, message);
  }
  return [...byId.values()].sort(compareMessages);
}

function compareMessages(one: ChatTimelineMessage, other: ChatTimelineMessage): number {
  // What is still being sent has no number yet and comes last.
  if (one.sequence !== other.sequence && one.sequence !== 0n && other.sequence !== 0n) {
    return one.sequence < other.sequence ? -1 : 1;
  }
  if (Boolean(one.localStatus) !== Boolean(other.localStatus)) return one.localStatus ? 1 : -1;
  return one.createdAt.getTime() - other.createdAt.getTime();
}
