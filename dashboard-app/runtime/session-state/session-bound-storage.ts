import type { DesktopBridge } from "#sdk/bridge";

/** What a user has begun to order. The host keeps it encrypted; it goes at every change of the session. */
export const SESSION_DRAFT_STORE_KEYS = ["order-draft-storage", "place-order-form"] as const;

const SESSION_CHANGED = "Desktop storage session changed";
const EPOCH_REQUIRED = "Desktop saga storage requires a captured session epoch";

/** The host's encrypted storage, bound to the session that a value was written in. */
export type SessionBoundStorage = {
  /** Closes the storage, until the session with this epoch is ready. */
  beginSessionTransition(epoch: number): void;
  completeSessionTransition(epoch: number): boolean;
  /** The current session, confirmed by the host. Durable work names it in every call. */
  captureSessionEpoch(): Promise<number>;
  observeSessionEpoch(): Promise<number>;
  get(key: string, expectedSessionEpoch?: number): Promise<string | null>;
  set(key: string, value: string, expectedSessionEpoch?: number): Promise<void>;
  remove(key: string, expectedSessionEpoch?: number): Promise<void>;
};

export function createSessionBoundStorage(host: DesktopBridge["storage"]): SessionBoundStorage {
  let observed: number | null = null;
  let pending: number | null = null;
  let generation = 0;
  let capture: Promise<number> | null = null;

  function assertOpen(startedIn = generation): void {
    if (pending !== null || generation !== startedIn) throw new Error(SESSION_CHANGED);
  }

  async function observe(): Promise<number> {
    assertOpen();
    if (observed !== null) return observed;
    capture ??= host.captureSessionEpoch().finally(() => {
      capture = null;
    });
    const captured = await capture;
    assertOpen();
    observed = Math.max(captured, observed ?? 0);
    return observed;
  }

  /** Runs one call of the host; what it brings counts only if the session is still the same afterwards. */
  async function within<Result>(
    key: string,
    expectedSessionEpoch: number | undefined,
    call: (epoch: number) => Promise<Result>,
  ): Promise<Result> {
    const startedIn = generation;
    if (expectedSessionEpoch === undefined && !isDraftStoreKey(key)) throw new Error(EPOCH_REQUIRED);
    assertOpen();
    const epoch = expectedSessionEpoch ?? (await observe());
    assertOpen(startedIn);
    try {
      const result = await call(epoch);
      assertOpen(startedIn);
      return result;
    } catch (error) {
      assertOpen(startedIn);
      throw error;
    }
  }

  return {
    beginSessionTransition(epoch) {
      generation += 1;
      pending = Math.max(epoch, pending ?? 0);
    },
    completeSessionTransition(epoch) {
      if (pending !== epoch) return false;
      generation += 1;
      observed = epoch;
      pending = null;
      return true;
    },
    async captureSessionEpoch() {
      const startedIn = generation;
      const epoch = await observe();
      const confirmed = await host.captureSessionEpoch();
      assertOpen(startedIn);
      if (confirmed !== epoch) throw new Error(SESSION_CHANGED);
      return epoch;
    },
    async observeSessionEpoch() {
      const startedIn = generation;
      const epoch = await observe();
      assertOpen(startedIn);
      return epoch;
    },
    async get(key, expectedSessionEpoch) {
      const startedIn = generation;
      const isDraftRead = expectedSessionEpoch === undefined && isDraftStoreKey(key);
      // A draft store that loads while the session changes begins empty, and nobody waits for it.
      if (isDraftRead && pending !== null) return null;
      try {
        return await within(key, expectedSessionEpoch, (epoch) => host.get(key, epoch));
      } catch (error) {
        if (isDraftRead && generation !== startedIn) return null;
        throw error;
      }
    },
    set: (key, value, expectedSessionEpoch) =>
      within(key, expectedSessionEpoch, (epoch) => host.set(key, value, epoch)),
    remove: (key, expectedSessionEpoch) => within(key, expectedSessionEpoch, (epoch) => host.remove(key, epoch)),
  };
}

function isDraftStoreKey(key: string): boolean {
  return (SESSION_DRAFT_STORE_KEYS as readonly string[]).includes(key);
}
