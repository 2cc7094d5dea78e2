/*
 * Keeps the current draft in memory, publishes every change, and writes it to the store one save
 * after another. `load` comes first, because it fetches the key without which nothing is stored.
 * Each update builds a new draft object, so comparing references tells whether a save still
 * concerns the newest state. `flush` waits for those saves and tries once more after a failure.
 */
import { DashboardDraftFilesLostError } from "#app/runtime";
import { initialDeliveredLines, type OrderedLine } from "../rules/delivered-lines";
import type { PodDraftStore } from "./pod-draft-store";
import { type PodUploadDraft, restorePodUploadDraft, serializePodUploadDraft } from "./upload-draft";

export type PodDraftStatus = "idle" | "saving" | "saved" | "unavailable" | "filesLost";

export type PodDraftPatch = Partial<PodUploadDraft> | ((current: PodUploadDraft) => Partial<PodUploadDraft>);

type KeeperOptions = {
  store: PodDraftStore | undefined;
  fresh: PodUploadDraft;
  /**
   * Stored with the draft and compared on loading, to notice that it was begun on other grounds.
   */
  basis: string;
  lines: readonly OrderedLine[];
  expiresAt: number;
  key: () => Promise<string>;
  onChange: (state: { draft: PodUploadDraft; status: PodDraftStatus; ready: boolean }) => void;
};

/** Holds what is entered at one stop, and keeps it on the device where that is possible. */
export type PodDraftKeeper = {
  load(): Promise<void>;
  update(patch: PodDraftPatch): void;
  /** Whether everything is safely kept. */
  flush(): Promise<boolean>;
  clear(): Promise<void>;
};

export function createPodDraftKeeper(options: KeeperOptions): PodDraftKeeper {
  const { store, basis, expiresAt, onChange } = options;
  let draft = options.fresh;
  let status: PodDraftStatus = "idle";
  let isReady = false;
  let key: string | undefined;
  let hasChanged = false;
  let queue: Promise<void> = Promise.resolve();

  const publish = (next: PodDraftStatus) => {
    status = next;
    onChange({ draft, status, ready: isReady });
  };
  // Rejects instead of throwing, so callers handle a lacking store and a failed write in the same
  // way.
  const write = (kept: PodUploadDraft) => {
    if (!store || !key) return Promise.reject(new Error("Draft could not be saved"));
    return store.set(key, serializePodUploadDraft(kept, basis, expiresAt));
  };

  /** One write at a time, and only of what is still the newest. */
  async function save(kept: PodUploadDraft): Promise<void> {
    // If updates A and B arrive while a write is running, the save of A finds B as the draft and
    // returns, and only B is written. After `clear` the lacking key stops it too.
    if (kept !== draft || !key) return;
    try {
      await write(kept);
    } catch (cause) {
      // A failure of an outdated draft is not shown, because the save of the newer one is still to
      // come.
      if (kept === draft) publish("unavailable");
      throw new Error("Draft could not be saved", { cause });
    }
    if (kept === draft) publish("saved");
  }

  async function restore(): Promise<PodDraftStatus> {
    if (!store) return "idle";
    key = await options.key();
    const stored = await store.get(key);
    if (!stored) return "idle";
    const restored = restorePodUploadDraft(stored);
    draft = restored.draft;
    if (restored.basis !== basis) {
      // Photos and the other fields stay; signature and receipts start over from the current
      // lines.
      draft = { ...draft, signatureFile: undefined, lineReceipts: initialDeliveredLines(options.lines) };
    }
    hasChanged = true;
    return "saved";
  }

  return {
    async load() {
      const loaded = await restore().catch((error) =>
        error instanceof DashboardDraftFilesLostError ? "filesLost" : "unavailable",
      );
      // Set after a failure too: the fresh draft is then still in place and can be filled in.
      isReady = true;
      publish(loaded);
    },
    update(patch) {
      const changes = typeof patch === "function" ? patch(draft) : patch;
      // What has been uploaded already changes nothing about the content.
      const isContent = Object.keys(changes).some((field) => field !== "uploadedFiles");
      // biome-ignore lint/plugin: the draft is stored with the id of its proof
      draft = { ...draft, ...changes, ...(isContent && { requestId: crypto.randomUUID() }) };
      hasChanged = true;
      if (!store || !key) {
        publish("unavailable");
        return;
      }
      publish("saving");
      const kept = draft;
      // Swallowing the earlier failure keeps one failed write from blocking all later ones.
      queue = queue.catch(() => {}).then(() => save(kept));
      // `flush` asks how it went.
      queue.catch(() => {});
    },
    async flush() {
      if (!store || !key) return false;
      if (!hasChanged) return true;
      try {
        await queue;
        return true;
      } catch {
        // The queued save failed, so the newest draft is written once more directly.
        const kept = draft;
        const isKept = await write(kept).then(
          () => true,
          () => false,
        );
        // A change made during this write has its own save, which will publish its own status.
        if (isKept && kept === draft) publish("saved");
        return isKept;
      }
    },
    async clear() {
      const cleared = key;
      // The order matters: without a key, waiting saves write nothing, and a running one is
      // awaited before removal. Removing first could let a late write bring the draft back.
      key = undefined;
      hasChanged = false;
      await queue.catch(() => {});
      if (store && cleared) await store.remove(cleared);
    },
  };
}
