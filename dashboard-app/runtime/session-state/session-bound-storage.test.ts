/*
 * Plays a change of session against the storage with a fake host, and shows what becomes of calls
 * begun before, during and after it. A second test covers how observers share one request.
 */
import { expect, it, vi } from "vitest";
import { createFakeHost } from "../testing/fake-host";
import { createSessionBoundStorage } from "./session-bound-storage";

const draftKey = "order-draft-storage";
const changed = "Desktop storage session changed";

it("binds durable keys to a session and lets drafts go with it", async () => {
  const { bridge, changeSession } = createFakeHost();
  const storage = createSessionBoundStorage(bridge.storage);
  // Refused before the host is asked: only draft keys may come without an epoch.
  await expect(storage.set("saga", "1")).rejects.toThrow("Desktop saga storage requires a captured session epoch");
  const epoch = await storage.captureSessionEpoch();
  await storage.set("saga", "1", epoch);
  await storage.set(draftKey, "draft");
  expect([await storage.get("saga", epoch), await storage.get(draftKey)]).toEqual(["1", "draft"]);

  // Both calls are under way when the transition raises the generation, so neither result counts:
  // the draft read turns into null, the write into an error.
  const [reading, writing] = [storage.get(draftKey), storage.set("saga", "2", epoch)];
  // `writing` may fail while the test still awaits `reading`; without a handler that would count
  // as an unhandled rejection.
  writing.catch(() => {});
  changeSession(null, "signed-out");
  storage.beginSessionTransition(epoch + 1);
  expect(await reading).toBeNull();
  await expect(writing).rejects.toThrow(changed);
  // A store that loads just now is not kept waiting, all else is refused.
  expect(await storage.get(draftKey)).toBeNull();
  await expect(storage.set(draftKey, "late")).rejects.toThrow(changed);
  await expect(storage.observeSessionEpoch()).rejects.toThrow(changed);

  // Only the epoch that the transition waits for opens the storage again.
  expect(storage.completeSessionTransition(epoch)).toBe(false);
  expect(storage.completeSessionTransition(epoch + 1)).toBe(true);
  // The open storage passes the old epoch on, and the host refuses it.
  await expect(storage.get("saga", epoch)).rejects.toThrow("session scope changed");
  expect(await storage.captureSessionEpoch()).toBe(epoch + 1);
});

it("asks the host once for many observers, and again after a failure", async () => {
  const { bridge } = createFakeHost();
  const capture = vi.spyOn(bridge.storage, "captureSessionEpoch").mockRejectedValueOnce(new Error("busy"));
  const storage = createSessionBoundStorage(bridge.storage);
  const first = await Promise.allSettled([storage.observeSessionEpoch(), storage.observeSessionEpoch()]);
  expect(first.map(({ status }) => status)).toEqual(["rejected", "rejected"]);
  expect(await storage.observeSessionEpoch()).toBe(1);
  expect(capture).toHaveBeenCalledTimes(2);
});
