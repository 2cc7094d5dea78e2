/*
 * Switches the browser's line off and on through `onlineManager` and checks that a reading ends in
 * a failure instead of hanging, then recovers. Each row says when the line goes, how long the
 * tries may take and how many there are. The test goes through three stages in order: a first
 * reading that fails, the return of the line, and a second failure behind data that is already
 * known.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { onlineManager, QueryObserver } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { hasFailedToLoad } from "./has-failed-to-load";
import { createDashboardQueryClient } from "./query-defaults";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // The manager is shared by all clients of this module, so a line left off would reach into the
  // next test.
  onlineManager.setOnline(true);
  vi.useRealTimers();
});

it.each([
  { name: "is gone", goneAfterMs: 0, withinMs: 0, tries: 1 },
  // A request often breaks before the browser says that the line is gone.
  { name: "goes while the second try waits", goneAfterMs: 100, withinMs: 1_200, tries: 2 },
  { name: "is gone, and the query sets its tries itself", goneAfterMs: 0, withinMs: 1_200, tries: 2, retry: 1 },
])("ends a reading when the line $name, and reads again once it is back", async (row) => {
  let isReachable = false;
  const queryFn = vi.fn(async () => {
    if (!isReachable) throw new ConnectError("", Code.Unavailable);
    return "orders";
  });
  const notices = vi.fn();
  const client = createDashboardQueryClient((_, { silent }) => notices(silent));
  // Mounting makes the client listen to `onlineManager`; without it the return of the line would
  // start no reading.
  client.mount();
  if (row.goneAfterMs) setTimeout(() => onlineManager.setOnline(false), row.goneAfterMs);
  else onlineManager.setOnline(false);

  // A `retry` of its own replaces the client's rule, which looks at the line. The second try then
  // goes out even offline.
  const options = { queryKey: ["orders"], queryFn, ...(row.retry && { retry: row.retry }) };
  const screen = new QueryObserver(client, options);
  screen.subscribe(() => {});
  const ended = vi.fn();
  // Joins the reading that the screen has already started, since the key is the same, so the count
  // of tries covers both.
  client.fetchQuery(options).catch(ended);
  // 1200 ms is the longest first pause. In the second row the line goes after 100 ms, while that
  // pause still runs; the second try goes out, fails and is the last.
  await vi.advanceTimersByTimeAsync(row.withinMs);
  expect(hasFailedToLoad(screen.getCurrentResult())).toBe(true);
  expect(ended, "for whoever waits for it").toHaveBeenCalledOnce();
  expect(queryFn).toHaveBeenCalledTimes(row.tries);

  // Must come before the line returns, because that starts the reading at once.
  isReachable = true;
  onlineManager.setOnline(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(screen.getCurrentResult().data).toBe("orders");

  isReachable = false;
  onlineManager.setOnline(false);
  screen.refetch();
  await vi.advanceTimersByTimeAsync(row.withinMs);
  expect(screen.getCurrentResult()).toMatchObject({
    data: "orders",
    isError: false,
    error: { code: Code.Unavailable },
  });
  // The first failure had no data behind it and is told aloud; the second left "orders" on the
  // screen and is reported as silent.
  expect(notices.mock.calls, "no notice of what is known").toEqual([[false], [true]]);
  client.unmount();
});
