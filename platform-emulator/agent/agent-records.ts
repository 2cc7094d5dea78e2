/*
 * Keeps the chats with the dispatch agent as JSON values in the general key-value store and sums
 * them up for the chat list. Reading hands out a copy after checking who owns the chat, so changes
 * count for nothing until save is called. Save writes the whole thread, so a caller that held its
 * copy for long has to read again first or it overwrites newer changes. The summary is derived
 * from the thread and the current time and isn't stored.
 */
import type { JsonValue } from "@bufbuild/protobuf";
import type { AgentExecutionMode, AgentMessageFeedback } from "#sdk/agent";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { RestRefusal } from "../rest/rest-route";

/**
 * Just the type is fixed; the other fields depend on it, which is why readers cast them.
 */
export type AgentPartRecord = { type: string; [field: string]: unknown };
export type AgentMessageRecord = { id: string; role: "user" | "assistant"; parts: AgentPartRecord[] };

/** One piece of an answer on its way to the chat. */
export type AgentChunk = { type: string; [field: string]: unknown };

/**
 * isReady stays false until the upload has been confirmed.
 */
export type AgentFile = { fileId: string; filename: string; mediaType: string; sizeBytes: number; isReady: boolean };

export type AgentThread = {
  id: string;
  organizationId: string;
  userId: string;
  title: string;
  titleCustomized: boolean;
  pinned: boolean;
  executionMode: AgentExecutionMode;
  createdAt: string;
  updatedAt: string;
  /**
   * Compared with updatedAt to tell whether the last answer has been read. Both are ISO texts in
   * UTC and compare correctly as strings.
   */
  seenAt: string;
  /**
   * A deleted chat leaves its record behind with this mark, so its ID can't be used to begin a new
   * one.
   */
  isDeleted?: boolean;
  messages: AgentMessageRecord[];
  /** What was decided, with the answer to it: the same decision is never carried out again. */
  decisions: Record<string, { approved: boolean; chunks: AgentChunk[] }>;
  /**
   * Uploaded files and edited copies. Files produced by an answer are found in the output of its
   * message parts instead.
   */
  files: AgentFile[];
  /**
   * Keyed by message ID, so a message has one feedback at a time.
   */
  feedback: Record<string, AgentMessageFeedback>;
};

const RETENTION_MS = 30 * 86_400_000;
const LISTED = 20;
const keyOf = (threadId: string) => `agent/${threadId}`;

/** The chats of people with the dispatch agent. Everybody has his own. */
export function agentRecords({ store, clock }: Pick<Backend, "store" | "clock">) {
  const read = (threadId: string) => store.values.get(keyOf(threadId)) as unknown as AgentThread | undefined;
  // The round trip through JSON also detaches the stored value from the thread passed in: what the
  // caller changes afterwards needs another save.
  const save = (thread: AgentThread) => {
    // What a tool left out is left out here too.
    store.values.set(keyOf(thread.id), JSON.parse(JSON.stringify(thread)) as JsonValue);
  };
  const isOwn = (thread: AgentThread, { userId, organizationId }: Caller) =>
    thread.userId === userId && thread.organizationId === organizationId;

  /** The caller's chat of this name; nothing where there is none yet. */
  function find(caller: Caller, threadId: string): AgentThread | undefined {
    const thread = read(threadId);
    // A deleted chat and somebody else's get the same 404. A chat that doesn't exist gives
    // undefined instead, so that a first message can begin it.
    if (thread && (thread.isDeleted || !isOwn(thread, caller))) throw threadNotFound();
    // A copy, so that a request refused halfway leaves the stored chat as it was.
    return thread && structuredClone(thread);
  }

  return {
    save,
    find,
    get(caller: Caller, threadId: string): AgentThread {
      const thread = find(caller, threadId);
      if (!thread) throw threadNotFound();
      return thread;
    },
    // Builds an empty chat under the ID the client chose, without storing it; that is left to the
    // caller.
    begin(caller: Caller, threadId: string): AgentThread {
      const now = clock.now().toISOString();
      return {
        id: threadId,
        organizationId: caller.organizationId,
        userId: caller.userId,
        title: "",
        titleCustomized: false,
        pinned: false,
        executionMode: "ask",
        createdAt: now,
        updatedAt: now,
        seenAt: now,
        messages: [],
        decisions: {},
        files: [],
        feedback: {},
      };
    },
    list(caller: Caller, query = "") {
      const text = query.trim().toLowerCase();
      // The store holds other values too, hence the filter on the key prefix. An empty query
      // matches every chat, because every string contains the empty one. Sorting puts pinned chats
      // first and then the latest change, and the cut to 20 comes last so that it drops the
      // oldest.
      return [...store.values]
        .filter(([key]) => key.startsWith("agent/"))
        .map(([, value]) => value as unknown as AgentThread)
        .filter((thread) => !thread.isDeleted && isOwn(thread, caller) && thread.messages.length > 0)
        .filter(({ title, messages }) =>
          [title, ...messages.map(textOf)].some((part) => part.toLowerCase().includes(text)),
        )
        .sort((a, b) => Number(b.pinned) - Number(a.pinned) || b.updatedAt.localeCompare(a.updatedAt))
        .slice(0, LISTED)
        .map((thread) => summaryOf(thread, clock.now()));
    },
  };
}

export type AgentRecords = ReturnType<typeof agentRecords>;

export const threadNotFound = () => new RestRefusal(404, "dispatch_agent_thread_not_found", "the chat does not exist");

/**
 * Parts that aren't text, such as tool calls and attachments, are skipped.
 */
export const textOf = ({ parts }: AgentMessageRecord): string =>
  parts.flatMap((part) => (part.type === "text" ? String(part.text) : [])).join("\n");

export function summaryOf(thread: AgentThread, now: Date) {
  const last = thread.messages.at(-1);
  // The end of an approval isn't in the tool part that asks for it but in the data of another part
  // of the same message, joined by approvalId.
  const bindings = (last?.parts ?? []).map(
    ({ data }) => data as { approvalId?: string; expiresAt?: string } | undefined,
  );
  // Without an end date the parse gives NaN, the comparison is false, and the approval counts as
  // closed.
  const isOpen = (approvalId: string | undefined) =>
    bindings.some((data) => data?.approvalId === approvalId && Date.parse(data?.expiresAt ?? "") > now.getTime());
  // Approvals count in the last message alone, and there just if the assistant wrote it: once the
  // person writes again, earlier questions are no longer pending.
  const asked = last?.role === "assistant" ? last.parts.filter(({ state }) => state === "approval-requested") : [];
  const pendingApprovalCount = asked.filter(({ approval }) => isOpen((approval as { id: string }).id)).length;
  const hasUnreadResponse = last?.role === "assistant" && thread.updatedAt > thread.seenAt;
  // attentionCount is a flag, not a sum: an unread answer with two pending approvals still gives
  // 1. The expiry runs from the last update, so a new answer pushes it back.
  return {
    id: thread.id,
    title: thread.title,
    titleCustomized: thread.titleCustomized,
    pinned: thread.pinned,
    executionMode: thread.executionMode,
    lastMessagePreview: last ? textOf(last).slice(0, 200) : "",
    createdAt: thread.createdAt,
    updatedAt: thread.updatedAt,
    expiresAt: new Date(Date.parse(thread.updatedAt) + RETENTION_MS).toISOString(),
    hasUnreadResponse,
    pendingApprovalCount,
    attentionCount: hasUnreadResponse || pendingApprovalCount > 0 ? 1 : 0,
  };
}
