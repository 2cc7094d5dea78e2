export type BulkFailure<Entry> = { failed: Entry[]; lastError: unknown };

/** Does a piece of work for one entry after another. A failure does not keep the others from theirs. */
export async function runInOrder<Entry>(
  entries: readonly Entry[],
  work: (entry: Entry) => Promise<unknown>,
): Promise<BulkFailure<Entry> | null> {
  const failed: Entry[] = [];
  let lastError: unknown;
  for (const entry of entries) {
    try {
      await work(entry);
    } catch (error) {
      failed.push(entry);
      lastError = error;
    }
  }
  return failed.length > 0 ? { failed, lastError } : null;
}
