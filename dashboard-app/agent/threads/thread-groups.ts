import type { AgentThreadSummary } from "#sdk/agent";

const DAY_MS = 86_400_000;

export const AGENT_THREAD_GROUPS = ["pinned", "today", "yesterday", "last7", "older"] as const;
export type AgentThreadGroup = (typeof AGENT_THREAD_GROUPS)[number];

type Grouped = Pick<AgentThreadSummary, "pinned" | "updatedAt">;

function groupOf({ pinned, updatedAt }: Grouped, todayMs: number): AgentThreadGroup {
  if (pinned) return "pinned";
  const at = Date.parse(updatedAt);
  if (at >= todayMs) return "today";
  if (at >= todayMs - DAY_MS) return "yesterday";
  return at >= todayMs - 7 * DAY_MS ? "last7" : "older";
}

/** Chats by when something last happened in them, in the reader's own day. Empty groups are left out. */
export function groupAgentThreads<Thread extends Grouped>(threads: readonly Thread[], now: Date) {
  // biome-ignore lint/plugin: the reader's own day
  const todayMs = new Date(now).setHours(0, 0, 0, 0);
  return AGENT_THREAD_GROUPS.map((group) => ({
    group,
    threads: threads.filter((thread) => groupOf(thread, todayMs) === group),
  })).filter((entry) => entry.threads.length > 0);
}

export type AgentThreadAge = { unit: "now" | "minute" | "hour" | "day" | "week"; count: number };

/** How long ago, in the largest unit that fits. Nothing for a time that cannot be read. */
export function agentThreadAge(updatedAt: string, nowMs: number): AgentThreadAge | undefined {
  const at = Date.parse(updatedAt);
  if (Number.isNaN(at)) return undefined;
  const seconds = Math.max(0, Math.round((nowMs - at) / 1000));
  if (seconds < 60) return { unit: "now", count: 0 };
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return { unit: "minute", count: minutes };
  const hours = Math.round(minutes / 60);
  if (hours < 24) return { unit: "hour", count: hours };
  const days = Math.round(hours / 24);
  return days < 7 ? { unit: "day", count: days } : { unit: "week", count: Math.round(days / 7) };
}
