/*
 * Adds to each message what its row needs to know of its neighbours: whether a new day begins and
 * where a group starts and ends. The list must already be in display order, since only adjacent
 * messages are compared.
 */
import { isSameLocalDay } from "./time-labels";
import type { ChatTimelineMessage } from "./timeline-message";

const GROUP_GAP_MS = 300_000;

export type ChatMessageRow = {
  message: ChatTimelineMessage;
  showDateSep: boolean;
  /** Follows another message of the same person, shortly after. */
  isContinuation: boolean;
  isLastInGroup: boolean;
};

/**
 * One test serves both directions, so a row is last in its group exactly when the next one is no
 * continuation. A gap of 299,999 ms still groups, 300,000 ms does not.
 */
function belongTogether(before: ChatTimelineMessage | undefined, after: ChatTimelineMessage | undefined): boolean {
  return (
    before !== undefined &&
    after !== undefined &&
    !before.isSystem &&
    !after.isSystem &&
    before.actorKey === after.actorKey &&
    Boolean(before.isInternalNote) === Boolean(after.isInternalNote) &&
    isSameLocalDay(before.createdAt, after.createdAt) &&
    after.createdAt.getTime() - before.createdAt.getTime() < GROUP_GAP_MS
  );
}

export function chatMessageRows(messages: readonly ChatTimelineMessage[]): ChatMessageRow[] {
  return messages.map((message, index) => {
    const previous = messages[index - 1];
    return {
      message,
      showDateSep: !previous || !isSameLocalDay(previous.createdAt, message.createdAt),
      isContinuation: belongTogether(previous, message),
      isLastInGroup: !belongTogether(message, messages[index + 1]),
    };
  });
}
