import { isTopicUnderKey } from "#sdk/gateway";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import type { GatewayGap } from "./topic-cursors";

/** Why data may have changed without an event that says so. */
export type ResyncEvent =
  | { reason: "reconnected"; watermarks: Record<string, number> }
  | { reason: "resume-gap"; topics: GatewayGap[] }
  | { reason: "lifecycle" | "manual" };

export type Resync = (event: ResyncEvent) => unknown;

const RETRY_DELAY_MS = 5_000;

const registered = new Set<{ key: string; resync: Resync }>();
/** What runs now; true when it was asked for again meanwhile. */
const running = new Map<string, boolean>();

/** Lets a cache reload when events of a topic, or of a family such as "orders", may have been missed. */
export function registerResync(key: string, resync: Resync): () => void {
  const entry = { key, resync };
  registered.add(entry);
  return () => registered.delete(entry);
}

export function runAllResyncs(event: ResyncEvent): Promise<void> {
  return runResyncs(event, () => true);
}

export function runResyncsForTopics(topics: readonly string[], event: ResyncEvent): Promise<void> {
  return runResyncs(event, (key) => topics.some((topic) => isTopicUnderKey(topic, key)));
}

function runKeyOf(event: ResyncEvent): string {
  if (event.reason === "reconnected") {
    return `all:reconnected:${JSON.stringify(Object.entries(event.watermarks).sort(([a], [b]) => (a < b ? -1 : 1)))}`;
  }
  if (event.reason !== "resume-gap") return `all:${event.reason}`;
  const gaps = event.topics.map(({ topic = "", earliestSeq }) => [topic, earliestSeq ?? null] as const);
  gaps.sort(([a, seqA], [b, seqB]) => (a === b ? (seqA ?? -1) - (seqB ?? -1) : a < b ? -1 : 1));
  return `all:resume-gap:${JSON.stringify(gaps)}`;
}

/** A run that is asked for while the same one is under way goes round once more: the first may have read too early. */
async function runResyncs(event: ResyncEvent, concerns: (key: string) => boolean): Promise<void> {
  const runKey = runKeyOf(event);
  if (running.has(runKey)) {
    running.set(runKey, true);
    return;
  }
  do {
    running.set(runKey, false);
    const concerned = [...registered].filter(({ key }) => concerns(key));
    await Promise.all(concerned.map((entry) => runOne(entry, event)));
  } while (running.get(runKey));
  running.delete(runKey);
}

async function runOne(entry: { key: string; resync: Resync }, event: ResyncEvent): Promise<void> {
  try {
    await entry.resync(event);
  } catch (error) {
    gatewayLog("warn", "resync failed", { key: entry.key, ...describeGatewayError(error) });
    setTimeout(async () => {
      if (!registered.has(entry)) return;
      try {
        await entry.resync(event);
      } catch (again) {
        gatewayLog("warn", "resync failed again", { key: entry.key, ...describeGatewayError(again) });
      }
    }, RETRY_DELAY_MS);
  }
}
