/*
 * Collects a conversation's messages by fetching page after page, bringing them into timeline form
 * and merging them into the list so far. The cursor only moves forwards and is returned with the
 * messages, so a caller can go on from there. A failed fetch or an abort rejects the whole load,
 * and pages already read are not returned.
 */
import type { Message } from "#sdk/gen/communications/v1/messages_pb";
import { mergeChatMessages } from "./merge-messages";
import { normalizeChatMessage } from "./normalize-message";
import type { ChatParticipantNames, ChatTimelineMessage } from "./timeline-message";

const PAGE_SIZE = 100;
const MAX_PAGES = 5;

export type ChatMessagePage = { messages: Message[]; nextSequenceCursor: bigint; hasMore: boolean };

export type FetchChatPage = (
  conversationId: string,
  organizationId: string,
  actorKey: string,
  afterSequence: bigint,
  pageSize: number,
  signal?: AbortSignal,
) => Promise<ChatMessagePage>;

export type ChatHistory = { messages: ChatTimelineMessage[]; nextSequenceCursor: bigint };

type HistoryOptions = {
  conversationId: string;
  organizationId: string;
  actorKey: string;
  names: ChatParticipantNames;
  cursor?: bigint;
  signal?: AbortSignal | undefined;
  /** Goes on to the end, however long the conversation is. */
  readAll?: boolean;
};

export function highestSequence(first: bigint, ...others: readonly bigint[]): bigint {
  let highest = first;
  for (const sequence of others) if (sequence > highest) highest = sequence;
  return highest;
}

/** Reads a conversation page by page. */
export async function loadChatHistory(
  fetchPage: FetchChatPage,
  { conversationId, organizationId, actorKey, names, cursor = 0n, signal, readAll = false }: HistoryOptions,
): Promise<ChatHistory> {
  let messages: ChatTimelineMessage[] = [];
  // Without readAll this asks for at most 5 pages of 100, and the rest stays behind the returned
  // cursor.
  for (let pages = 0; readAll || pages < MAX_PAGES; pages++) {
    if (signal?.aborted) throw signal.reason ?? new Error("Chat history loading was cancelled");
    const page = await fetchPage(conversationId, organizationId, actorKey, cursor, PAGE_SIZE, signal);
    const shown = page.messages.flatMap((message) => normalizeChatMessage(message, names) ?? []);
    messages = mergeChatMessages(messages, shown);
    // Counts the fetched messages, not the shown ones, so a page of messages with nothing to show
    // still advances. From 2n, a page with message 3n and a lagging cursor of 2n leads to 3n.
    const next = highestSequence(cursor, page.nextSequenceCursor, ...page.messages.map(({ sequence }) => sequence));
    const hasAdvanced = next > cursor;
    cursor = next;
    if (!page.hasMore || !hasAdvanced) break;
  }
  return { messages, nextSequenceCursor: cursor };
}
