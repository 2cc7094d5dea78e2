/*
 * Checks that paged lists are read whole and in order, that a search stops early, and what the
 * query cache shows meanwhile. `listOf` plays the service and notes each offset or token it is
 * asked for, so entries and requests can both be compared. The later tests feed `pagesByToken`
 * with pages of their own, two of them through a real `QueryClient`, because the early first page
 * and its age only matter there.
 */
import { QueryClient } from "@tanstack/react-query";
import { expect, it } from "vitest";
import { findListed, pagesByOffset, pagesByToken, wholeList } from "./every-page";

/** A list of a platform, which notes what is asked of it. One entry leaves it after each answer. */
function listOf(length: number, most = 100) {
  let entries = Array.from({ length }, (_, index) => ({ id: String(index) }));
  const asked: number[] = [];
  const read = async ({ offset, limit }: { offset: number; limit: number }) => {
    asked.push(offset);
    const page = { entries: entries.slice(offset, offset + Math.min(limit, most)), total: entries.length };
    // Whatever is left moves up by one place. The first page brings entries 0 to 99, and offset 95
    // then brings 96 to 195; a step of 100 would start at 101 and miss entry 100.
    entries = entries.slice(1);
    return page;
  };
  const readByToken = async (pageToken: string) => {
    asked.push(Number(pageToken));
    const end = Number(pageToken) + 100;
    return { entries: entries.slice(Number(pageToken), end), nextPageToken: end < length ? String(end) : "" };
  };
  const pages = { byOffset: () => pagesByOffset(read), byToken: () => pagesByToken(readByToken) };
  return { asked, pages: (way: keyof typeof pages): AsyncIterable<{ entries: typeof entries }> => pages[way]() };
}

// With 600 entries the first page brings 100, so the step is 95 and ceil(500 / 95) = 6 further
// pages follow. They are read four at a time: a search for entry 250, which lies in the page at
// offset 190, has therefore asked for 285 and 380 too.
it.each([
  { way: "byOffset", length: 0, asked: [0], until50: [0], until250: [0] },
  { way: "byOffset", length: 100, asked: [0], until50: [0], until250: [0] },
  {
    way: "byOffset",
    length: 600,
    asked: [0, 95, 190, 285, 380, 475, 570],
    until50: [0],
    until250: [0, 95, 190, 285, 380],
  },
  { way: "byOffset", length: 100, most: 40, asked: [0, 38, 76], until50: [0, 38, 76], until250: [0, 38, 76] },
  { way: "byToken", length: 0, asked: [0], until50: [0], until250: [0] },
  { way: "byToken", length: 450, asked: [0, 100, 200, 300, 400], until50: [0], until250: [0, 100, 200] },
] as const)(
  "reads $length entries $way to the end, or until one is found",
  async ({ way, length, most, ...expected }) => {
    const list = listOf(length, most);
    const { entries } = await wholeList("entries", list.pages(way));
    expect(entries.map(({ id }) => id)).toEqual(Array.from({ length }, (_, index) => String(index)));
    expect(list.asked).toEqual(expected.asked);

    for (const [wanted, asked] of [
      ["50", expected.until50],
      ["250", expected.until250],
    ] as const) {
      // The search needs a list of its own, since `asked` keeps adding up and reading by offset
      // removes entries.
      const searched = listOf(length, most);
      const found = await findListed("entries", searched.pages(way), ({ id }) => id === wanted);
      expect(found?.id).toBe(Number(wanted) < length ? wanted : undefined);
      expect(searched.asked).toEqual(asked);
    }
  },
);

it("shows the first page of a query at once, and leaves what is there until all is read", async () => {
  const client = new QueryClient();
  const queryKey = ["entries"];
  const shown: (number | undefined)[] = [];
  const read = () =>
    client.fetchQuery({
      queryKey,
      queryFn: (query) => {
        const pages = pagesByToken(async (pageToken) => {
          shown.push(client.getQueryData<{ entries: unknown[] }>(queryKey)?.entries.length);
          return { entries: [{ id: `first${pageToken}` }], nextPageToken: { "": "2", 2: "3" }[pageToken] ?? "" };
        });
        return wholeList("entries", pages, query);
      },
    });
  await read();
  await read();
  // Each number is what the cache held just before a page was read. The first run finds nothing,
  // then twice the early first page; the second run finds all three entries throughout, because a
  // first page does not replace data that is there.
  expect(shown).toEqual([undefined, 1, 1, 3, 3, 3]);
});

it("reads a list again that was left after its first page", async () => {
  const client = new QueryClient();
  const queryKey = ["entries"];
  const read = (leave?: () => Promise<void>) =>
    client.fetchQuery({
      queryKey,
      queryFn: (query) => {
        const pages = pagesByToken(async (pageToken) => {
          // Only the second page has a token, so the query is left when its first page is already
          // in the cache.
          if (pageToken) await leave?.();
          return { entries: [{ id: `first${pageToken}` }], nextPageToken: pageToken ? "" : "2" };
        });
        return wholeList("entries", pages, query);
      },
      staleTime: 60_000,
    });
  // The cancelled fetch settles with that first page. Its `updatedAt` of 0 makes it stale in spite
  // of the 60 seconds, so the next call reads both pages.
  const left = await read(() => client.cancelQueries({ queryKey }));
  expect(left.entries).toHaveLength(1);
  expect((await read()).entries).toHaveLength(2);
});

it("ends a list that leads back to a page before", async () => {
  // The token is new after the first page and known after the second, so the error comes then, in
  // place of a list cut short.
  const pages = pagesByToken(async () => ({ entries: [{ id: "1" }], nextPageToken: "again" }));
  await expect(wholeList("entries", pages)).rejects.toThrow("The list does not go on.");
});
