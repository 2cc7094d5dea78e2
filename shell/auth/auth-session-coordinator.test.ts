/*
 * Exercises the queue that runs session work one at a time: its order, how newer actions displace
 * older work, and its time limit. Each test builds its own coordinator, so versions and waiting
 * work do not carry over.
 */
import { expect, it, vi } from "vitest";
import { createAuthSessionCoordinator } from "./auth-session-coordinator";

/**
 * The time limit also applies to reads, which fall back to it when no limit of their own is given.
 */
const start = (timeoutMs = 1000) => createAuthSessionCoordinator({ clearPendingSignIn: vi.fn(), timeoutMs });

/**
 * Work that never finishes by itself and fails with the reason of its abort.
 */
const untilAborted = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => signal.addEventListener("abort", () => reject(signal.reason)));

it("runs one thing after another, also after a failure", async () => {
  const coordinator = start();
  const order: string[] = [];
  const work = (name: string) => async () => {
    order.push(`${name} begins`);
    // Gives up a full turn of the event loop, so the second work would slip in between if the
    // queue did not hold it back.
    await new Promise(setImmediate);
    order.push(`${name} ends`);
    if (name === "first") throw new Error("failed");
  };
  const first = coordinator.readSession(work("first"));
  const second = coordinator.readSession(work("second"));
  await expect(first).rejects.toThrow("failed");
  await second;
  expect(order).toEqual(["first begins", "first ends", "second begins", "second ends"]);
});

it("ends older work when a newer session action begins", async () => {
  const coordinator = start();
  const completion = coordinator.commitMatching(
    "s",
    () => "pending",
    (_, signal) => untilAborted(signal),
  );
  await expect(
    coordinator.commitMatching(
      "s",
      () => "pending",
      async () => 1,
    ),
  ).rejects.toThrow("Desktop authentication completion is already in progress");
  // Lets the completion start. Work still in the queue would fail with the general message instead
  // of naming the action that displaced it.
  await new Promise(setImmediate);
  // The completion and this read share version 1, the switch gets 2 and the sign-out 3. The switch
  // aborts the running completion, and the later abort by the sign-out cannot replace that reason.
  // The read and the switch never run, because their versions are outdated when their turn comes.
  const read = coordinator.readSession(async () => "of the old session");
  const superseded = coordinator.mutateSession("organization-switch", async () => 1);
  const signOut = coordinator.mutateSession("sign-out", async () => "signed out");
  await expect(completion).rejects.toThrow("Desktop authentication was superseded by organization-switch");
  await expect(read).rejects.toThrow("Desktop session read was superseded by a newer session action");
  await expect(superseded).rejects.toThrow("Desktop organization-switch was superseded by a newer session action");
  expect(await signOut).toBe("signed out");
});

it("gives up on work that takes too long", async () => {
  const coordinator = start(5);
  const slow = coordinator.readSession(untilAborted);
  await expect(slow).rejects.toMatchObject({ name: "TimeoutError" });
  // The work that timed out must free the queue, or this read would never get its turn.
  expect(await coordinator.readSession(async () => "next")).toBe("next");
});
