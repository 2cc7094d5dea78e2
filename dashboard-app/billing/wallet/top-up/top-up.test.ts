/*
 * Checks how typed amounts become cents and how polling ends: by the clock, a refusal, an abort or
 * a bad option. Fake timers let half a minute pass at once.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { parseTopUpAmount, pollTopUpVerification } from "./top-up";

// 12.345 rounds up to 1,235, but 1.005 gives 100, since 1.005 * 100 falls just short of 100.5 in
// floating point.
it.each([
  ["12,5", 1_250],
  ["12.345", 1_235],
  ["1.005", 100],
  ["0", null],
  ["-3", null],
  ["", null],
  ["1,000,0", null],
  ["ten", null],
])("reads %s as %s cents", (text, cents) => {
  expect(parseTopUpAmount(text, "en")).toBe(cents);
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const isVerified = (answer: string) => answer === "arrived";

it("asks every second while the money has not arrived, for half a minute", async () => {
  // The first ask fails with a passing code and the others answer for another payment. Asks at 0,
  // 1 and so on to 29 seconds make 30; the last pause ends at the deadline.
  const verify = vi.fn(async () => "other payment").mockRejectedValueOnce(new ConnectError("", Code.Unavailable));
  const result = pollTopUpVerification({ verify, isVerified });
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await result).toEqual({ state: "processing", response: "other payment" });
  expect(verify).toHaveBeenCalledTimes(30);
});

it("stops at a refusal, and when nobody waits any more", async () => {
  const refusal = new ConnectError("", Code.PermissionDenied);
  await expect(pollTopUpVerification({ verify: () => Promise.reject(refusal), isVerified })).rejects.toBe(refusal);

  const closing = new AbortController();
  // Never settles, so only an abort that cuts into a running ask can end this wait.
  const verify = vi.fn(() => new Promise<string>(() => {}));
  const stopped = expect(pollTopUpVerification({ verify, isVerified, signal: closing.signal })).rejects.toThrow();
  closing.abort();
  await stopped;
  await expect(pollTopUpVerification({ verify, isVerified, timeoutMs: 0 })).rejects.toThrow(
    "timeoutMs must be a positive finite number",
  );
});
