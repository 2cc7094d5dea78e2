/*
 * Sends the dashboard's requests about chats with the agent: listing, searching, reading, marking
 * as seen, patching and deleting. Each function gives `requestDashboardJson` a path under one base
 * and a zod schema for the answer. Paths that hold a chat's ID come from `agentThreadPath`, which
 * throws on an ID that its schema refuses, so no request goes out for it. Deleting a chat and
 * asking whether it is deleted both rest on the same "not found" code.
 */
import { z } from "zod";
import { DashboardApiError, requestDashboardJson } from "#app/runtime";
import {
  type AgentThreadList,
  type AgentThreadPatch,
  type AgentThreadSummary,
  agentThreadIdSchema,
  agentThreadListSchema,
  agentThreadPatchSchema,
  agentThreadSummarySchema,
} from "#sdk/agent";
import type { AgentMessage } from "../turns/agent-message";

const THREADS = "/api/fleet/dispatch-agent/threads";
const MAX_QUERY_LENGTH = 200;
const MIN_QUERY_LENGTH = 2;

/** The address of a chat, or of what lies below it. */
export const agentThreadPath = (threadId: string, below = ""): string =>
  `${THREADS}/${agentThreadIdSchema.parse(threadId)}${below}`;

export function listAgentThreads(signal?: AbortSignal): Promise<AgentThreadList> {
  return requestDashboardJson({ method: "GET", path: THREADS, responseSchema: agentThreadListSchema, signal });
}

export async function searchAgentThreads(text: string, signal?: AbortSignal): Promise<AgentThreadList> {
  // Trimming comes first, so blanks around the text neither use up the 200 characters nor help to
  // reach two: " a " becomes "a" and is refused. As the function is async, the refusal arrives as
  // a rejected promise.
  const query = text.trim().slice(0, MAX_QUERY_LENGTH);
  if (query.length < MIN_QUERY_LENGTH) {
    throw new Error("Dispatch agent thread search needs at least two characters");
  }
  const path = `${THREADS}?${new URLSearchParams({ q: query })}`;
  return requestDashboardJson({ method: "GET", path, responseSchema: agentThreadListSchema, signal });
}

/** A long chat holds many drafts, each with what it was read from. */
const MAX_THREAD_BYTES = 16_777_216;

/**
 * Loose objects let fields through that are not named here, so a part keeps its payload although
 * only its `type` is checked.
 */
const storedThreadSchema = z.looseObject({
  id: z.string(),
  messages: z.array(
    z.looseObject({
      id: z.string(),
      role: z.enum(["user", "assistant"]),
      parts: z.array(z.looseObject({ type: z.string() })),
    }),
  ),
});

export async function getAgentThread(
  threadId: string,
  signal?: AbortSignal,
): Promise<{ id: string; messages: AgentMessage[] }> {
  const path = agentThreadPath(threadId);
  const { id, messages } = await requestDashboardJson({
    method: "GET",
    path,
    responseSchema: storedThreadSchema,
    maxAnswerBytes: MAX_THREAD_BYTES,
    signal,
  });
  // Every reader of a part checks the fields that it needs.
  return { id, messages: messages as unknown as AgentMessage[] };
}

const seenSchema = z.looseObject({ seenAt: z.iso.datetime({ offset: true }) });

export async function markAgentThreadSeen(threadId: string, signal?: AbortSignal) {
  const path = agentThreadPath(threadId, "/seen");
  return requestDashboardJson({ method: "POST", path, responseSchema: seenSchema, signal });
}

export async function updateAgentThread(threadId: string, patch: AgentThreadPatch): Promise<AgentThreadSummary> {
  const { thread } = await requestDashboardJson({
    method: "PATCH",
    path: agentThreadPath(threadId),
    body: patch,
    requestSchema: agentThreadPatchSchema,
    responseSchema: z.object({ thread: agentThreadSummarySchema }),
  });
  return thread;
}

const isThreadGone = (error: unknown): boolean =>
  error instanceof DashboardApiError && error.code === "dispatch_agent_thread_not_found";

/** Whether a chat has been deleted. */
export const isAgentThreadDeleted = (threadId: string): Promise<boolean> =>
  getAgentThread(threadId).then(
    () => false,
    (error) => {
      if (isThreadGone(error)) return true;
      // Only the "not found" code answers the question. Any other failure is passed on, or a
      // failed read would be taken for a deletion.
      throw error;
    },
  );

export async function deleteAgentThread(threadId: string): Promise<void> {
  const path = agentThreadPath(threadId);
  try {
    await requestDashboardJson({
      method: "DELETE",
      path,
      responseSchema: z.object({ success: z.literal(true) }),
    });
  } catch (error) {
    // A chat that is already gone counts as deleted, so a repeated deletion resolves too.
    if (!isThreadGone(error)) throw error;
  }
}
