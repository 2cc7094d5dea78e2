import type { QueryFunctionContext } from "@tanstack/react-query";

type NextPage = { nextPageToken: string } | { nextCursor: string | null };

/** Hands out a list page by page, as far as anybody wants to read, and stops a service that repeats itself. */
export async function* pagesByToken<Page extends NextPage>(
  read: (pageToken: string) => Promise<Page>,
  stuck = "The list does not go on.",
): AsyncGenerator<Page> {
  const seen = new Set<string>();
  let pageToken = "";
  do {
    const page = await read(pageToken);
    yield page;
    pageToken = ("nextCursor" in page ? page.nextCursor : page.nextPageToken) ?? "";
    if (seen.has(pageToken)) throw new Error(stuck);
    seen.add(pageToken);
  } while (pageToken);
}

const PAGE_SIZE = 100;
/** Pages overlap, so that nothing is missed when entries ahead of it leave the list meanwhile. */
const STEP_OF_PAGE = 0.95;
const PARALLEL_PAGES = 4;

/** How many entries a page has brought. */
const lengthOf = (page: object) =>
  Math.max(0, ...Object.values(page).map((part) => (Array.isArray(part) ? part.length : 0)));

/** The same for lists that are counted, whose further pages come several at a time. */
export async function* pagesByOffset<Page extends { total: number }>(
  read: (part: { offset: number; limit: number }) => Promise<Page>,
): AsyncGenerator<Page> {
  const readFrom = (offset: number) => read({ offset, limit: PAGE_SIZE });
  const first = await readFrom(0);
  yield first;
  // A service may hand out less at once than it is asked for.
  const size = lengthOf(first);
  if (size === 0) return;
  const step = Math.max(1, Math.floor(size * STEP_OF_PAGE));
  const furtherPages = Math.max(0, Math.ceil((first.total - size) / step));
  const offsets = Array.from({ length: furtherPages }, (_, index) => (index + 1) * step);
  while (offsets.length > 0) yield* await Promise.all(offsets.splice(0, PARALLEL_PAGES).map(readFrom));
}

type PageWith<Field extends string, Entry> = { [name in Field]: Entry[] };

/** What tells an entry from others; an order of the marketplace goes by the order in it. */
function keyOf(entry: { id?: string; order?: { id: string } }): unknown {
  return entry.id || entry.order?.id || entry;
}

/**
 * All pages as one answer, each entry once. A query that is given and has nothing yet shows the first page while the others are
 * read. That page counts as old: whoever leaves meanwhile and comes back has the list read again.
 */
export async function wholeList<Field extends string, Page extends PageWith<Field, object>>(
  field: Field,
  pages: AsyncIterable<Page>,
  query?: Pick<QueryFunctionContext, "client" | "queryKey" | "signal">,
): Promise<Page> {
  const entries = new Map<unknown, object>();
  let last: Page | undefined;
  for await (const page of pages) {
    // A late answer must not get into a cache that was emptied with its session.
    query?.signal.throwIfAborted();
    if (!last) query?.client.setQueryData<Page>(query.queryKey, (held) => (held ? undefined : page), { updatedAt: 0 });
    for (const entry of page[field]) entries.set(keyOf(entry), entry);
    last = page;
  }
  return { ...last, [field]: [...entries.values()] } as Page;
}

/** The first entry that fits, read no further than that. */
export async function findListed<Field extends string, Page extends PageWith<Field, unknown>>(
  field: Field,
  pages: AsyncIterable<Page>,
  isIt: (entry: Page[Field][number]) => boolean,
): Promise<Page[Field][number] | undefined> {
  for await (const page of pages) {
    const found = page[field].find(isIt);
    if (found) return found;
  }
  return undefined;
}
