/*
 * Checks what decideQuickly does with a real QueryClient while a made-up queryFn plays the
 * platform. Most cases first let a guard pass to fill the cache, then make the answer old or
 * invalid, and look at what the next guard decides. Between them they cover the time limit, old
 * answers, a cancelled question, and the difference between a refusal and silence.
 */
import { QueryClient } from "@tanstack/react-query";
import { afterEach, expect, it, vi } from "vitest";
import { UnfittingAnswerError } from "#app/runtime";
import { decideQuickly, type Lookup } from "./route-lookups";

// Later tests poll and wait on real time, which would stand still under fake timers.
afterEach(() => void vi.useRealTimers());

it("gives up within half a minute when nobody answers", async () => {
  vi.useFakeTimers();
  // Never settles, so only the time limit can end the wait.
  const queryFn = () => new Promise(() => {});
  const decision = decideQuickly(new QueryClient(), (lookup) => lookup({ queryKey: ["user"], staleTime: 0, queryFn }));
  // Attached before the clock moves; otherwise the rejection would come while nobody handles it.
  const outcome = expect(decision).rejects.toMatchObject({ name: "TimeoutError" });
  // The limit is 25 seconds, so 30 are enough to pass it.
  await vi.advanceTimersByTimeAsync(30_000);
  await outcome;
});

it("lets in on old news, and turns away only on fresh ones", async () => {
  const queryClient = new QueryClient();
  let role = "owner";
  const guard = () =>
    decideQuickly(queryClient, async (lookup: Lookup) => {
      const question = {
        queryKey: ["role"],
        staleTime: 0,
        queryFn: async () => role,
      };
      if ((await lookup(question)) !== "owner") throw new Error("turned away");
    });

  await guard();
  role = "member";
  // Passes on what was known, while the answer is refreshed.
  await guard();
  await expect.poll(() => queryClient.getQueryData(["role"])).toBe("member");
  role = "owner";
  // The cache still says "member", which alone would turn the guard away. As that is old news, the
  // decision is made again on a fresh answer, "owner".
  await guard();
});

it("decides anew when the clean-up of a session takes its question away", async () => {
  const queryClient = new QueryClient();
  // The first question hangs and the second is answered, so "new" can only come from another
  // round.
  const queryFn = vi.fn(async () => "new").mockReturnValueOnce(new Promise(() => {}));
  const decision = decideQuickly(queryClient, (lookup) => lookup({ queryKey: ["user"], staleTime: 0, queryFn }));
  // The question is already under way here, since decideQuickly runs up to its first wait at once.
  // Removing it cancels it.
  queryClient.removeQueries();
  expect(await decision).toBe("new");
});

it.each([
  ["keeps what is known while nobody answers", { name: "TimeoutError" }, "owner"],
  ["keeps what is known while the platform is broken", { cause: { status: 500 } }, "owner"],
  ["heeds a refusal", { cause: { status: 403 } }, "refused"],
  ["heeds the end of a session", { cause: { status: 401 } }, "refused"],
  ["heeds another session", { cause: new UnfittingAnswerError() }, "refused"],
])("%s", async (_does, failure, outcome) => {
  const queryClient = new QueryClient();
  const queryFn = vi
    .fn()
    .mockRejectedValue(Object.assign(new Error("no role"), failure))
    .mockResolvedValueOnce("owner");
  const guard = () =>
    decideQuickly(queryClient, (lookup) => lookup({ queryKey: ["role"], staleTime: 60_000, queryFn })).catch(
      () => "refused",
    );
  await guard();
  // Nothing observes the query, so this only marks the answer; the next guard asks again although
  // the 60 seconds are not over.
  await queryClient.invalidateQueries({ queryKey: ["role"] });
  expect(await guard()).toBe(outcome);
});

it("waits only once for a platform that is away", async () => {
  const queryClient = new QueryClient();
  // Answers in order: "owner", then a timeout, then silence for good. The second guard meets the
  // timeout and keeps "owner"; the third sees the noted error and must pass without waiting for
  // the silent question.
  const queryFn = vi
    .fn()
    .mockReturnValue(new Promise(() => {}))
    .mockResolvedValueOnce("owner")
    .mockRejectedValueOnce(new DOMException("away", "TimeoutError"));
  const guard = () =>
    decideQuickly(queryClient, (lookup) => lookup({ queryKey: ["role"], staleTime: 60_000, queryFn }));
  await guard();
  await queryClient.invalidateQueries({ queryKey: ["role"] });
  expect([await guard(), await guard()]).toEqual(["owner", "owner"]);
});
