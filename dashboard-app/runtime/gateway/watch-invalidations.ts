import type { GatewayEvent } from "#sdk/gateway";
import { gatewayConnectionKey, gatewaySessionSignal } from "./gateway-connections";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import type { GatewayOptions } from "./gateway-options";
import { gathered } from "./gathered";
import { GatewayInvalidationFeed, type InvalidationWatcher } from "./invalidation-feed";
import { watchGatewaySubscription } from "./subscribe";
import type { TopicState } from "./tab-coordination";

export type WatchInvalidationsOptions = {
  signal?: AbortSignal;
  /** Each event itself. Only the tab that holds the connection hears of it. */
  onEvent?(event: GatewayEvent): void;
  onStateChange?(state: TopicState): void;
  onAttemptFailed?(error: unknown, attempt: number): void;
};

const feeds = new Map<string, GatewayInvalidationFeed>();

function feedFor(key: string, options: GatewayOptions): GatewayInvalidationFeed {
  const feed = feeds.get(key) ?? new GatewayInvalidationFeed(key, options, () => feeds.delete(key));
  feeds.set(key, feed);
  return feed;
}

/** What the events told that lead to a reload; nothing where more may have changed than they told. */
export type ToldChanges = readonly unknown[] | undefined;

/**
 * Calls `invalidate` whenever data of a topic has changed, or may have changed unseen. While the promise that it returns is
 * pending, changes are gathered and lead to one more call. Returns the function that ends it.
 */
export function watchGatewayInvalidations(
  options: GatewayOptions,
  topic: string,
  invalidate: (told: ToldChanges) => unknown,
  { signal, onEvent, onStateChange, onAttemptFailed }: WatchInvalidationsOptions = {},
): () => void {
  const name = topic.trim();
  if (!name) throw new Error("Gateway invalidation topic is required");

  let isActive = true;
  const guarded =
    <Arguments extends unknown[]>(problem: string, callback?: (...args: Arguments) => void) =>
    (...args: Arguments) => {
      if (!isActive || signal?.aborted) return;
      try {
        callback?.(...args);
      } catch (error) {
        gatewayLog("warn", problem, describeGatewayError(error));
      }
    };
  let told: unknown[] | undefined = [];
  let isTold = false;
  const reload = gathered(() => {
    const changes = told;
    told = [];
    return isActive && invalidate(changes);
  });
  const watcher: InvalidationWatcher = {
    topic: name,
    invalidate: guarded("feed invalidation failed", () => {
      // An event comes right before its reload.
      if (!isTold) told = undefined;
      isTold = false;
      reload();
    }),
    onEvent: guarded("feed event callback failed", (event: GatewayEvent) => {
      isTold = true;
      told?.push(event.payload);
      onEvent?.(event);
    }),
    onStateChange: guarded("feed state callback failed", onStateChange),
    onAttemptFailed: guarded("invalidation feed onAttemptFailed callback failed", onAttemptFailed),
  };

  const cancel = watchGatewaySubscription(
    async () => {
      const session = gatewaySessionSignal();
      const key = gatewayConnectionKey(options, await options.getSessionKey());
      if (session.aborted) throw session.reason;
      return feedFor(`trovela:gateway-invalidation:v3:${key}`, options).attach(watcher);
    },
    () => {},
    {
      ...options.establishRetry,
      signal,
      onAttemptFailed(error, attempt) {
        watcher.onStateChange("offline");
        watcher.onAttemptFailed(error, attempt);
      },
    },
  );
  return () => {
    isActive = false;
    cancel();
  };
}
