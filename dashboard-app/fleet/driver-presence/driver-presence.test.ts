/*
 * Checks how status, age of the last report and reported health combine into a presence, and
 * whether a driver in that presence can be given an order.
 */
import { expect, it } from "vitest";
import { isDriverAssignableNow, resolveDriverPresence } from "./index";

const now = Date.parse("2026-05-04T10:00:00Z");
const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString();

// Three minutes exceed the two that count as live, hence "reconnecting". A missing time is not
// taken for silence, and "pending" counts as offline, which is assignable.
it.each([
  ["online", ago(1), "fresh", "available_now", true],
  ["online", ago(3), "fresh", "reconnecting", false],
  ["online", ago(1), "stale", "reconnecting", false],
  ["online", null, "unknown", "available_now", true],
  ["busy", ago(1), "fresh", "busy", false],
  ["busy", ago(30), "unknown", "busy_connection_lost", false],
  ["pending", ago(1), "fresh", "offline", true],
  ["offline", ago(600), "stale", "offline", true],
])("%s, seen at %s, %s: %s", (status, lastSeenAt, presenceHealth, presence, isAssignable) => {
  const driver = { status, lastSeenAt, presenceHealth };
  expect(resolveDriverPresence(driver, now)).toBe(presence);
  expect(isDriverAssignableNow(driver, now)).toBe(isAssignable);
});
