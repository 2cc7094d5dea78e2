/*
 * Plays through what can follow a change that was sent: the answer arrives, gets lost or is a
 * refusal, and the record is read back with more or less luck. Each row scripts the failure of
 * `send` and the successive results of `readBack`, then names the outcome and the number of
 * readings. The faked clock runs through pauses and time limits at once.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { sendChange } from "./send-change";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const lost = new ConnectError("", Code.Unavailable);
const refused = new ConnectError("", Code.FailedPrecondition);

it.each([
  { name: "an answer that arrives", failure: undefined, record: [], outcome: "answer", reads: 0 },
  { name: "a lost answer to what is done", failure: lost, record: ["done"], outcome: "done", reads: 1 },
  { name: "a failure of what is not done", failure: lost, record: [undefined], outcome: lost, reads: 1 },
  { name: "a line that is down for a moment", failure: lost, record: [lost, lost, "done"], outcome: "done", reads: 3 },
  { name: "a line that stays down", failure: lost, record: [lost, lost, lost, "done"], outcome: lost, reads: 3 },
  { name: "a platform that falls silent", failure: lost, record: [new Promise(() => {})], outcome: lost, reads: 1 },
  { name: "a record that may not be read", failure: lost, record: [refused, "done"], outcome: lost, reads: 1 },
  { name: "a refusal that a repeat may have got", failure: refused, record: ["done"], outcome: "done", reads: 1 },
])("after $name the outcome is $outcome", async ({ failure, record, outcome, reads }) => {
  const send = vi.fn(async () => {
    if (failure) throw failure;
    return "answer";
  });
  // A copy, because `shift` below empties the list it works on.
  const readings = [...record];
  const readBack = vi.fn(async () => {
    // An Error is thrown, and `undefined` stands for a change that is not there. A promise that
    // never settles is adopted by the async function, so that reading hangs until the time limit
    // ends it.
    const reading = readings.shift();
    if (reading instanceof Error) throw reading;
    return reading;
  });
  // Turns a rejection into a plain value, so one `toBe` serves both cases. It compares identity:
  // after a refused reading the first failure must come out, not the refusal.
  const settled = sendChange(send, readBack).catch((error) => error);
  await vi.runAllTimersAsync();
  expect(await settled).toBe(outcome);
  expect([send.mock.calls.length, readBack.mock.calls.length]).toEqual([1, reads]);
});
