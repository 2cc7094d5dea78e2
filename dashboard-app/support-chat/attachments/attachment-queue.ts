/*
 * Keeps the files of a message from selection to sending, outside React, as a small store with a
 * snapshot and listeners. `queueFiles` checks files against the policy, `uploadAll` transfers them
 * in order, and `takeOut` hands over the uploaded ones, which then go to `putBack` or `forget`.
 * `state` is replaced on each change, while `running` holds the abort controllers of transfers
 * under way, so that removing a file also stops its upload.
 */
import {
  type ChatAttachmentPolicy,
  chatAttachmentType,
  chatFileMimeType,
  checkChatAttachment,
  createSecureRandomId,
} from "#app/support-chat/messages";
import type { AttachmentType, MessageAttachment } from "#sdk/gen/communications/v1/messages_pb";
import type { ChatAttachmentError } from "./attachment-error";
import { type PutAttachment, putChatAttachment } from "./put-attachment";

export type ChatAttachmentQueueItem = {
  id: string;
  file: File;
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  attachmentType: AttachmentType;
  /** Shows a picture before it is sent; empty for other files. */
  previewUrl: string;
  status: "queued" | "uploading" | "uploaded" | "failed";
  error?: string | undefined;
  /**
   * Set once the file has arrived. While it is there, `upload` returns it instead of transferring
   * the file again.
   */
  uploadedAttachment?: MessageAttachment | undefined;
};

export type PrepareUpload = (
  file: { attachmentId: string; fileName: string; mimeType: string; sizeBytes: number },
  signal: AbortSignal,
) => Promise<{
  /**
   * An empty URL or a missing attachment makes the upload fail before any byte is sent.
   */
  uploadUrl: string;
  uploadHeaders: Record<string, string>;
  attachment?: MessageAttachment | undefined;
}>;

export type QueueState = {
  queue: readonly ChatAttachmentQueueItem[];
  error: ChatAttachmentError | undefined;
  uploading: boolean;
};

export type QueueInputs = {
  policy: ChatAttachmentPolicy;
  prepareUpload: PrepareUpload;
  putAttachment?: PutAttachment | undefined;
  /** Hears of a file that has arrived. */
  onUploaded?: ((attachmentId: string, file: File) => void) | undefined;
};

/** The files that wait in a composer. `inputs` is asked at each step, since rules and conversation may change. */
export function createAttachmentQueue(inputs: () => QueueInputs) {
  let state: QueueState = { queue: [], error: undefined, uploading: false };
  const listeners = new Set<() => void>();
  const running = new Map<string, AbortController>();

  // Builds a new object each time and never alters the old one, since `useSyncExternalStore`
  // notices changes by comparing snapshots by identity.
  function change(fields: Partial<QueueState>): void {
    state = { ...state, ...fields };
    for (const listener of listeners) listener();
  }
  const changeItem = (id: string, fields: Partial<ChatAttachmentQueueItem>) =>
    change({ queue: state.queue.map((item) => (item.id === id ? { ...item, ...fields } : item)) });

  // Ends what an item holds outside the state: its transfer and its preview URL. An object URL
  // keeps the file in memory until it is revoked, so an item that leaves for good has to pass
  // through here.
  function release({ id, previewUrl }: ChatAttachmentQueueItem): void {
    running.get(id)?.abort();
    if (previewUrl) URL.revokeObjectURL(previewUrl);
  }

  async function upload(item: ChatAttachmentQueueItem): Promise<MessageAttachment> {
    const { id, file, fileName, mimeType, sizeBytes } = item;
    if (item.uploadedAttachment) return item.uploadedAttachment;
    const controller = new AbortController();
    const { signal } = controller;
    // Must happen before the first `await`: `uploadAll` reads the signal from `running` right
    // after calling this function.
    running.set(id, controller);
    changeItem(id, { status: "uploading" });
    try {
      const { prepareUpload, putAttachment, onUploaded } = inputs();
      const prepared = await prepareUpload({ attachmentId: id, fileName, mimeType, sizeBytes }, signal);
      const { uploadUrl, uploadHeaders, attachment } = prepared;
      if (!uploadUrl || !attachment) throw new Error("attachment upload not available");
      // A preparation or transfer may finish although it was cancelled. The checks after both stop
      // a removed file from being sent, or reported as uploaded.
      signal.throwIfAborted();
      await putChatAttachment(file, uploadUrl, uploadHeaders, mimeType, signal, putAttachment);
      signal.throwIfAborted();
      changeItem(id, { status: "uploaded", uploadedAttachment: attachment });
      onUploaded?.(attachment.id, file);
      return attachment;
    } catch (error) {
      // Whatever a cancelled transfer fails with, it is no failure.
      if (signal.aborted) throw signal.reason;
      changeItem(id, { status: "failed", uploadedAttachment: undefined });
      throw error;
    } finally {
      // Deletes the entry only if it is still this run's own, so a later upload of the same item
      // keeps its controller.
      if (running.get(id) === controller) running.delete(id);
    }
  }

  return {
    getSnapshot: (): QueueState => state,

    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    setError: (error: ChatAttachmentError | undefined) => change({ error }),

    // Adds the files that pass and keeps one error for the rest. With several refusals the last
    // one is shown; when all pass, an earlier error is cleared.
    queueFiles(files: ArrayLike<File> | null | undefined): void {
      if (!files?.length) return;
      const accepted: ChatAttachmentQueueItem[] = [];
      let error: ChatAttachmentError | undefined;
      for (const file of Array.from(files)) {
        const mimeType = chatFileMimeType(file);
        const candidate = { mimeType, sizeBytes: file.size };
        // Files accepted earlier in this same call count too. With a limit of 3 and two files
        // waiting, the first new file sees 2 and fits, the next sees 3 and does not.
        const check = checkChatAttachment(inputs().policy, candidate, state.queue.length + accepted.length);
        if (!check.ok) {
          error = { reason: check.reason, mimeType };
          continue;
        }
        // A photo that a cloud storage has not fetched yet has a name and no content.
        if (file.size === 0) {
          error = { reason: "empty", fileName: file.name };
          continue;
        }
        accepted.push({
          ...candidate,
          id: createSecureRandomId(),
          file,
          fileName: file.name || "attachment",
          attachmentType: chatAttachmentType(mimeType),
          previewUrl: mimeType.startsWith("image/") ? URL.createObjectURL(file) : "",
          status: "queued",
        });
      }
      change({ queue: [...state.queue, ...accepted], error });
    },

    remove(id: string): void {
      const item = state.queue.find((entry) => entry.id === id);
      if (item) release(item);
      change({ queue: state.queue.filter((entry) => entry.id !== id), error: undefined });
    },

    clear(): void {
      for (const item of state.queue) release(item);
      change({ queue: [], error: undefined });
    },

    /**
     * Takes out what has been uploaded, since it is being sent. Give it to `putBack` when that fails, else to `forget`. Files that
     * came during the upload wait for the next message.
     */
    takeOut(): readonly ChatAttachmentQueueItem[] {
      // Previews are not revoked here, because the items may return through `putBack`.
      const items = state.queue.filter(({ status }) => status === "uploaded");
      change({ queue: state.queue.filter((item) => !items.includes(item)), error: undefined });
      return items;
    },

    // Returned items go in front of files added meanwhile. They are still "uploaded", so the next
    // `uploadAll` reuses their attachments.
    putBack: (items: readonly ChatAttachmentQueueItem[]) => change({ queue: [...items, ...state.queue] }),

    forget(items: readonly ChatAttachmentQueueItem[]): void {
      for (const item of items) release(item);
    },

    retryItem(id: string): void {
      // The id stays the same, so `prepareUpload` is asked again with the same `attachmentId`.
      changeItem(id, { status: "queued", error: undefined, uploadedAttachment: undefined });
      change({ error: undefined });
    },

    /** Sends everything anew with the next message. */
    resetUploaded(): void {
      const reset = (item: ChatAttachmentQueueItem): ChatAttachmentQueueItem =>
        item.uploadedAttachment ? { ...item, status: "queued", uploadedAttachment: undefined } : item;
      change({ queue: state.queue.map(reset) });
    },

    /** Uploads one file after the other; nothing when one of them does not arrive. */
    async uploadAll(): Promise<MessageAttachment[] | undefined> {
      // Works on the list as it is now: files added during the run stay queued. An empty queue
      // gives an empty list, whereas `undefined` means that the upload did not complete.
      const items = state.queue;
      if (items.length === 0) return [];
      change({ uploading: true, error: undefined });
      const attachments: MessageAttachment[] = [];
      let current: AbortSignal | undefined;
      try {
        for (const item of items) {
          // Taken out while an earlier one was on its way.
          if (!state.queue.some(({ id }) => id === item.id)) continue;
          const work = upload(item);
          // Stays undefined for a file that was uploaded earlier, as `upload` then returns without
          // registering a controller.
          current = running.get(item.id)?.signal;
          attachments.push(await work);
        }
        return attachments;
      } catch {
        // A file removed on its way ends the run without an error. In both cases the files after
        // it keep their status, and those already uploaded keep their attachments for the next
        // run.
        if (!current?.aborted) change({ error: { reason: "upload" } });
        return undefined;
      } finally {
        change({ uploading: false });
      }
    },
  };
}
