/*
 * Drives the dashboard's query client into failures on a faked clock, and checks how often it
 * asks, what it reports and what it still shows. The first table sends real requests through the
 * installed desktop platform to a fake host, which answers with the shared `status` and notes the
 * time of each request in `askedAt`. The second table passes the host by: a mocked query function
 * feeds an infinite list directly. The platform is installed before each test and taken away after
 * it.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { InfiniteQueryObserver } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { z } from "zod";
import { createDesktopPlatform } from "../hosts/desktop-platform";
import { requestDashboardJson } from "../network/dashboard-json";
import { installDashboardPlatform } from "../platform/platform-registry";
import { createFakeHost } from "../testing/fake-host";
import { createDashboardQueryClient } from "./query-defaults";

/**
 * The host reads this when a request arrives, so a test may set it after the platform has been
 * installed.
 */
let status = 200;
let askedAt: number[] = [];
let uninstall = () => {};

beforeEach(() => {
  vi.useFakeTimers();
  askedAt = [];
  const { bridge } = createFakeHost({
    async answer() {
      askedAt.push(Date.now());
      return Response.json({ error: "refused" }, { status });
    },
  });
  uninstall = installDashboardPlatform(createDesktopPlatform({ bridge, embeddedStripe: false, reloadPage: () => {} }));
});
afterEach(() => {
  uninstall();
  vi.useRealTimers();
});

const ask = (method: "GET" | "POST") =>
  requestDashboardJson({ method, path: "/api/orders", responseSchema: z.unknown() });

it.each([
  { name: "a query answered 503", answer: 503, kind: "query", times: 3 },
  { name: "a query answered 404", answer: 404, kind: "query", times: 1 },
  { name: "a save answered 503", answer: 503, kind: "save", times: 1 },
])("asks $times times for $name", async ({ answer, kind, times }) => {
  status = answer;
  const failures = vi.fn();
  const client = createDashboardQueryClient(failures);
  const work =
    kind === "query"
      ? client.fetchQuery({ queryKey: ["orders"], queryFn: () => ask("GET") })
      : client
          .getMutationCache()
          .build(client, { mutationFn: () => ask("POST"), meta: { silent: true } })
          .execute(undefined);
  // Waits for the rejection before the clock moves. If it were attached after the advance, the
  // promise would already have failed with nobody listening.
  const outcome = expect(work).rejects.toMatchObject({ status: answer, code: "refused" });
  // Covers both pauses with room to spare: at most 1.2 s after the first failure and 2.4 s after
  // the second.
  await vi.advanceTimersByTimeAsync(10_000);
  await outcome;
  expect(askedAt).toHaveLength(times);
  const delays = askedAt.slice(1).map((at, index) => at - (askedAt[index] ?? 0));
  expect(delays).toEqual([...delays].sort((a, b) => a - b));
  // Holds for whatever the random part gives: the shortest second pause is 1600 ms, the longest
  // first one 1200 ms, and 1600 / 1200 is about 1.33.
  if (times > 1) expect(delays[1]).toBeGreaterThan((delays[0] ?? 0) * 1.3);
  // One report for the whole work, not one for each try. The query carries no `meta`, which counts
  // as not silent.
  expect(failures.mock.calls.map(([, options]) => options)).toEqual([{ silent: kind === "save" }]);
});

it.each([
  { name: "the platform is broken", failure: new ConnectError("x", Code.Internal), isError: false },
  { name: "nobody answers", failure: new ConnectError("x", Code.Unavailable), isError: false },
  { name: "it is refused", failure: new ConnectError("x", Code.PermissionDenied), isError: true },
  { name: "it was never read", failure: new ConnectError("x", Code.Internal), isError: true, isKnown: false },
  // A list that loads its next page by itself stops there.
  { name: "a further page fails", failure: new ConnectError("x", Code.Internal), isError: true, next: true },
])("counts a query as failed: $isError, when $name", async ({ failure, isError, isKnown = true, next = false }) => {
  const queryFn = vi.fn().mockRejectedValue(failure);
  // The first reading succeeds once and those after it fail. Without this line the very first one
  // fails, so there is nothing to keep.
  if (isKnown) queryFn.mockResolvedValueOnce("orders");
  const query = new InfiniteQueryObserver(createDashboardQueryClient(), {
    queryKey: ["orders"],
    queryFn,
    initialPageParam: 0,
    getNextPageParam: () => 1,
    retry: false,
  });
  if (isKnown) await query.refetch();
  const result = await (next ? query.fetchNextPage() : query.refetch());
  // The error stays in the result even where `isError` is false: only the status is put back to
  // success.
  expect(result).toMatchObject({ isError, error: failure, isFetchNextPageError: next });
  expect(result.data?.pages).toEqual(isKnown ? ["orders"] : undefined);
});
