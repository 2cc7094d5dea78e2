/*
 * Takes the platform away for minutes and checks how failed queries find their answers again. The
 * first test watches four queries with one shared switch, `isAway`, and counts requests, answers
 * and notices while the faked clock runs. The second does the same with a list of two pages, which
 * must not shrink on the way back.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { InfiniteQueryObserver, QueryObserver } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createDashboardQueryClient } from "./query-defaults";

const MINUTE_MS = 60_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("reads what has failed again when the platform is back, and leaves it in peace until then", async () => {
  let isAway = false;
  let requests = 0;
  const answered: string[] = [];
  const notices = vi.fn();
  const client = createDashboardQueryClient(notices);
  // Starts a query by subscribing to it and notes each change of its status, leaving out repeats.
  // A broken one fails even while the platform is there.
  const watch = (name: string, isBroken = false) => {
    const queryFn = async () => {
      requests += 1;
      if (isAway || isBroken) throw new ConnectError("away", isBroken ? Code.Internal : Code.Unavailable);
      answered.push(name);
      return name;
    };
    const query = new QueryObserver(client, { queryKey: [name], queryFn });
    const seen: string[] = [];
    query.subscribe(({ status }) => status !== seen.at(-1) && seen.push(status));
    return { query, seen };
  };

  const order = watch("order");
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  isAway = true;
  order.query.refetch();
  const all = [order, watch("broken", true), watch("drawer"), watch("price")];
  // Ten seconds are enough for three tries, whose pauses add up to 3.6 s at most, so each reading
  // has ended by then.
  await vi.advanceTimersByTimeAsync(MINUTE_MS / 6);
  expect(all.map(({ seen }) => seen.at(-1))).toEqual(["success", "error", "error", "error"]);

  requests = 0;
  answered.length = 0;
  await vi.advanceTimersByTimeAsync(5 * MINUTE_MS);
  // One request goes out per round. With pauses of at least 3.2, 6.4 and 12.8 s, then 24 s each,
  // five minutes hold 14 at most. Four queries that each asked for themselves would soon pass
  // that.
  expect(requests).toBeLessThan(16);
  // Still one notice per query: the trial requests run in a client of their own, which does not
  // report.
  expect(notices).toHaveBeenCalledTimes(all.length);
  isAway = false;
  // A pause lasts 36 s at most, so at least two rounds fit in. If the first one asks the broken
  // query, the next asks another.
  await vi.advanceTimersByTimeAsync(1.5 * MINUTE_MS);
  expect(all.map(({ query }) => query.getCurrentResult().data)).toEqual(["order", undefined, "drawer", "price"]);
  // Each name stands here once: the answer to the trial request is stored as the query's data,
  // which clears its error, so the common refetch passes it over.
  expect(answered.sort()).toEqual(["drawer", "order", "price"]);
  expect(order.query.getCurrentResult().error).toBeNull();
  // Its notice stood still all the time.
  expect(all[2]?.seen.join(" ")).toMatch(/^pending error (pending )?success$/);
});

it("reads a list as far as it was read before", async () => {
  let isAway = false;
  const list = new InfiniteQueryObserver(createDashboardQueryClient(), {
    queryKey: ["list"],
    // Each page holds its own number, so two pages read as 1 and 2.
    queryFn: async ({ pageParam }) => {
      if (isAway) throw new ConnectError("away", Code.Unavailable);
      return pageParam;
    },
    initialPageParam: 1,
    getNextPageParam: (last: number) => last + 1,
  });
  const lengths = new Set<number | undefined>();
  list.subscribe(({ data }) => void lengths.add(data?.pages.length));
  await vi.advanceTimersByTimeAsync(0);
  await list.fetchNextPage();
  // Forgets the growth from one page to two; from here on a change of length would be a fault of
  // the recovery.
  lengths.clear();
  isAway = true;
  list.refetch();
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  isAway = false;
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect(list.getCurrentResult().error).toBeNull();
  // A trial request without the number of pages would bring back one page, and the set would hold
  // 1 as well.
  expect([...lengths]).toEqual([2]);
});
