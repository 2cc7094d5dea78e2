/*
 * Follows a query through failure, retry and success, and checks when a screen should show its
 * failure notice. Real query observers are used because the answer depends on flags they work out,
 * above all whether a fetch has ended since the observer was created.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { expect, it, onTestFinished, vi } from "vitest";
import { hasFailedToLoad } from "./has-failed-to-load";
import { createDashboardQueryClient } from "./query-defaults";

it("holds from a screen's own failure until data is there", async () => {
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  let isRefused = true;
  const queryFn = async () => {
    if (isRefused) throw new Error("refused");
    return "orders";
  };
  // `prefetchQuery` does not throw; it leaves the failure in the cache for the observer to find.
  // As the observer is created afterwards, this failure does not count as its own.
  await client.prefetchQuery({ queryKey: ["orders"], queryFn });

  const screen = new QueryObserver(client, { queryKey: ["orders"], queryFn });
  const hasFailed = () => hasFailedToLoad(screen.getCurrentResult());
  screen.subscribe(() => {});
  expect(hasFailed(), "while it reads what an earlier screen could not").toBe(false);
  await expect.poll(hasFailed).toBe(true);

  isRefused = false;
  const retry = screen.refetch();
  // Without data a new attempt puts the query back to pending, so `isLoadingError` is gone. The
  // notice stays because `isFetchedAfterMount` remains true.
  expect(hasFailed(), "while it tries again").toBe(true);
  await retry;
  expect(hasFailed(), "with data").toBe(false);

  isRefused = true;
  await screen.refetch();
  // A failed refetch keeps the older data, so there is still something to show.
  expect(hasFailed(), "with older data").toBe(false);
});

it("tells of a platform that has kept silent for a whole reading, and asks anew when somebody presses", async () => {
  const queryFn = vi.fn(async () => "orders").mockRejectedValueOnce(new ConnectError("", Code.DeadlineExceeded));
  const screen = new QueryObserver(createDashboardQueryClient(), { queryKey: ["orders"], queryFn });
  onTestFinished(screen.subscribe(() => {}));
  await expect.poll(() => hasFailedToLoad(screen.getCurrentResult())).toBe(true);
  expect(await screen.refetch()).toMatchObject({ data: "orders" });
  // One call ran out of time and one came from `refetch`: the timeout was not retried by itself.
  expect(queryFn).toHaveBeenCalledTimes(2);
});
