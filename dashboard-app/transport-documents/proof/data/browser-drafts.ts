/*
 * Stores proof drafts in IndexedDB under keys the caller chooses. Each call opens its own
 * connection for a single request, and the connection closes when that transaction completes or
 * aborts.
 */
import { DashboardDraftFilesLostError } from "#app/runtime";
import type { PodDraftStore, StoredPodDraft } from "./pod-draft-store";

const DATABASE = "trovela-proof-drafts";
const TABLE = "drafts";

const answer = <Result>(request: IDBRequest<Result>): Promise<Result> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

async function table(mode: IDBTransactionMode): Promise<IDBObjectStore> {
  const opening = indexedDB.open(DATABASE, 1);
  // Runs when the browser has no database of this version yet; without the object store the
  // transaction below would throw. The store has no key path, which is why `put` is given the key
  // separately.
  opening.onupgradeneeded = () => opening.result.createObjectStore(TABLE);
  const database = await answer(opening);
  const transaction = database.transaction(TABLE, mode);
  const close = () => database.close();
  transaction.addEventListener("complete", close);
  transaction.addEventListener("abort", close);
  return transaction.objectStore(TABLE);
}

/** Begun proofs in the browser's own database, where a phone keeps them through a reload. */
export const browserPodDrafts: PodDraftStore = {
  async get(key) {
    const stored: StoredPodDraft | undefined = await answer((await table("readonly")).get(key));
    // A browser that is short of space may have thrown the files away.
    await Promise.all(stored?.blobs.map((blob) => blob.slice(0, 1).arrayBuffer()) ?? []).catch((cause) => {
      // Only the first byte of each blob is read, and one failure rejects the whole draft.
      throw new DashboardDraftFilesLostError({ cause });
    });
    return stored;
  },
  async set(key, draft) {
    await answer((await table("readwrite")).put(draft, key));
  },
  async remove(key) {
    await answer((await table("readwrite")).delete(key));
  },
};
