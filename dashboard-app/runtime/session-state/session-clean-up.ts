import { CREATE_ORDER_RECOVERY_KEY_PREFIX, type DesktopBridge } from "#sdk/bridge";
import { resetCorrelationId } from "./correlation";
import { SESSION_DRAFT_STORE_KEYS } from "./session-bound-storage";

const ATTEMPTS = 40;
const FIRST_WAIT_MS = 25;
const MAX_WAIT_MS = 1_000;

/** A store of drafts that belong to one session. */
export type SessionDraftStore = {
  /** Forgets the drafts in memory, but those whose key is kept; the stored ones go by themselves. */
  clear(isKept?: (scopeKey: string) => boolean): unknown;
  /** Loads the stored drafts, where the storage answers later than the store begins. */
  rehydrate?(): unknown;
  hasHydrated?(): boolean;
};

const draftStores = new Set<SessionDraftStore>();
const sessionCaches = new Set<() => unknown>();

/**
 * Loads a store's drafts in the background, and lets them be forgotten when the session changes. Returns the function that
 * takes the store out again.
 */
export function registerSessionDraftStore(store: SessionDraftStore): () => void {
  draftStores.add(store);
  // A store whose drafts cannot be read begins empty.
  waitForStoreHydration(store).catch(() => {});
  return () => draftStores.delete(store);
}

/** Lets whatever holds something of the session in memory (tokens, connections) drop it when the session changes. */
export function registerSessionCache(invalidate: () => unknown): () => void {
  sessionCaches.add(invalidate);
  return () => sessionCaches.delete(invalidate);
}

/** Forgets drafts while the session goes on. */
export async function clearSessionDrafts(isKept: (scopeKey: string) => boolean = () => false): Promise<void> {
  await Promise.all([...draftStores].map(async (store) => store.clear(isKept)));
  forgetOrderRecords(isKept);
}

/** Without their drafts nobody needs the records of placed orders. On the desktop the host forgets them itself. */
function forgetOrderRecords(isKept: (scopeKey: string) => boolean): void {
  const scopeOf = (text: string | null): string => {
    try {
      return JSON.parse(text ?? "{}").scope ?? "";
    } catch {
      return "";
    }
  };
  const storage = globalThis.localStorage;
  for (const key of Object.keys(storage ?? {})) {
    const isRecord = key.startsWith(CREATE_ORDER_RECOVERY_KEY_PREFIX);
    if (isRecord && !isKept(scopeOf(storage.getItem(key)))) storage.removeItem(key);
  }
}

/** Forgets what the last user had begun, in memory and in the host's storage. */
export async function clearSessionDraftStores(host: DesktopBridge["storage"], epoch: number): Promise<void> {
  resetCorrelationId();
  // A store writes back what it was emptied to; the storage refuses that until the new session is ready.
  await Promise.allSettled([...draftStores].map(async (store) => store.clear()));
  // The page's own storage is closed by now, so this asks the host itself.
  const remove = () => Promise.all(SESSION_DRAFT_STORE_KEYS.map((key) => host.remove(key, epoch)));
  await remove().catch(async () => {
    // While another change is open, the host refuses everything, and that change may end in the same session.
    const isCalm = () =>
      host.captureSessionEpoch().then(
        () => true,
        () => false,
      );
    await patiently(isCalm);
    await remove();
  });
}

export async function invalidateSessionCaches(): Promise<void> {
  for (const invalidate of sessionCaches) await invalidate();
}

/** Loads a draft store's content, patiently: the host may still be busy with the session. */
export async function waitForStoreHydration(store: SessionDraftStore): Promise<void> {
  const isHydrated = await patiently(async () => {
    await store.rehydrate?.();
    return store.hasHydrated?.() ?? true;
  });
  if (!isHydrated) throw new Error("Desktop sensitive state hydration is unavailable");
}

/** Tries until it succeeds, with growing waits. Resolves with whether it did. */
async function patiently(attempt: () => Promise<boolean>): Promise<boolean> {
  for (let count = 0; count < ATTEMPTS; count += 1) {
    if (count > 0) {
      const wait = Math.min(FIRST_WAIT_MS * 2 ** (count - 1), MAX_WAIT_MS);
      await new Promise((resolve) => setTimeout(resolve, wait));
    }
    if (await attempt()) return true;
  }
  return false;
}
