/** A draft as it is kept: its data as text, the contents of its files beside it. */
export type StoredPodDraft = { data: string; blobs: Blob[]; expiresAt: number };

export type PodDraftStore = {
  get(key: string): Promise<StoredPodDraft | undefined>;
  set(key: string, draft: StoredPodDraft): Promise<void>;
  remove(key: string): Promise<void>;
};
