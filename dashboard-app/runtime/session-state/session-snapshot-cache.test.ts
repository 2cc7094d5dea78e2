/*
 * Moves a clock by hand through the cache's two time limits, both of which still count at their
 * exact end, and then through the kinds of failure.
 */
import { expect, it, vi } from "vitest";
import { isUnanswered } from "../queries/classify-client-error";
import { fakeSession } from "../testing/fake-host";
import { createSessionSnapshotCache } from "./session-snapshot-cache";

it("reads once for 3 s, and bridges 30 s without a network", async () => {
  const session = fakeSession("user-1", "org-1");
  let now = 0;
  const host = {
    getSessionIdentity: vi.fn(async () => session?.identity ?? null),
    getUser: vi.fn(async () => session?.user ?? null),
  };
  const cache = createSessionSnapshotCache(
    host,
    () => now,
    async () => {},
  );
  await Promise.all([cache.read(), cache.read()]);
  now = 3_000;
  await cache.read();
  expect(host.getUser).toHaveBeenCalledTimes(1);

  // The network code stands only in the cause, so the cache has to look beyond the outer error.
  host.getUser.mockRejectedValue(new Error("failed", { cause: new Error("net::ERR_NAME_NOT_RESOLVED") }));
  now = 30_000;
  expect(await cache.read()).toEqual(session);
  // The bridged answer of 30,000 was itself reusable until 33,000. One millisecond later the host
  // is asked again, and the last good read, from 0, is too old.
  now = 33_001;
  await expect(cache.read()).rejects.toThrow("failed");
  host.getUser.mockRejectedValue(new Error("Error: Authenticated desktop session is unavailable"));
  expect(await cache.read().catch(isUnanswered)).toBe(true);
  host.getUser.mockResolvedValue(null);
  await expect(cache.read()).rejects.toThrow("Desktop session snapshot is inconsistent");
});
