/** Part of a list by offset, ten entries when no limit is given and a hundred at most. */
export function slicePage<Entry>(entries: readonly Entry[], { offset = 0, limit = 0 }): Entry[] {
  const start = Math.max(0, offset);
  return entries.slice(start, start + Math.min(limit > 0 ? limit : 10, 100));
}

/** Part of a list by page token. The token is the place at which the next page begins. */
export function tokenPage<Entry>(
  entries: readonly Entry[],
  { pageSize = 0, pageToken = "" }: { pageSize?: number; pageToken?: string },
  maxSize = 200,
): { page: Entry[]; nextPageToken: string; totalCount: bigint } {
  const start = Number.parseInt(pageToken, 10) || 0;
  const end = start + Math.min(pageSize > 0 ? pageSize : 50, maxSize);
  return {
    page: entries.slice(start, end),
    nextPageToken: end < entries.length ? String(end) : "",
    totalCount: BigInt(entries.length),
  };
}
