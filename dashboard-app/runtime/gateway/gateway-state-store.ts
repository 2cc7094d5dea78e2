/*
 * Keeps one snapshot of the connection state and tells its listeners when it is replaced. The
 * first listener starts a watched subscription that takes a lease on the adapter, copies its state
 * and follows its changes; the last one to leave stops it.
 */
import type { GatewayState } from "./gateway-adapter";
import { acquireGatewayAdapterLease } from "./gateway-connections";
import { describeGatewayError, gatewayLog } from "./gateway-log";
import type { GatewayOptions } from "./gateway-options";
import { watchGatewaySubscription } from "./subscribe";

export type GatewayStateStore = {
  getSnapshot(): GatewayState;
  subscribe(listener: () => void): () => void;
  /** Connects now, if nobody has yet. */
  refresh(): void;
};

/** The state of the connection, in the shape that React follows. */
export function getGatewayStateStore(options: GatewayOptions): GatewayStateStore {
  const listeners = new Set<() => void>();
  let snapshot: GatewayState = { connectionState: "offline", lastEventAt: null };
  let stop: (() => void) | undefined;

  const update = (next: Partial<GatewayState>) => {
    // A new object for each change and the same one in between: React compares snapshots by
    // identity.
    snapshot = { ...snapshot, ...next };
    // The copy lets listeners come and go during the round without changing who is told.
    for (const listener of [...listeners]) listener();
  };
  const refresh = () => {
    if (stop || listeners.size === 0) return;
    update({ connectionState: "connecting" });
    stop = watchGatewaySubscription(
      async (signal) => {
        const { adapter, release } = await acquireGatewayAdapterLease(options, signal);
        const stopFollowing = adapter.on("state-change", update);
        // Read after the listener is in place, so that no change falls between the two.
        update(adapter.getStateSnapshot());
        return () => {
          stopFollowing();
          release();
        };
      },
      () => {},
      {
        ...options.establishRetry,
        onAttemptFailed(error) {
          update({ connectionState: "offline" });
          gatewayLog("warn", "state subscription failed", describeGatewayError(error));
        },
      },
    );
  };

  return {
    getSnapshot: () => snapshot,
    refresh,
    subscribe(listener) {
      listeners.add(listener);
      refresh();
      return () => {
        listeners.delete(listener);
        if (listeners.size > 0) return;
        stop?.();
        // Without this, refresh would take the ended subscription for a running one, and the next
        // listener would get no connection.
        stop = undefined;
      };
    },
  };
}
