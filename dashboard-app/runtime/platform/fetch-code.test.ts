/*
 * Drives the shared queue with loads that end only on command, and compares the order in which
 * they began.
 */
import { expect, it } from "vitest";
import { fetchAtOnce, fetchInTurn } from "./fetch-code";

it("fetches piece by piece, the likely ones first, and nothing while somebody waits for other code", async () => {
  const begun: string[] = [];
  const ends = new Map<string, () => void>();
  const piece = (name: string) => () => {
    begun.push(name);
    return new Promise<void>((resolve) => ends.set(name, resolve));
  };
  const end = async (name: string) => {
    ends.get(name)?.();
    // A timer runs after pending promise callbacks, so the queue has moved on before the next
    // check.
    await new Promise((resolve) => setTimeout(resolve));
  };
  // Begins at once because the queue is idle; the others line up behind it. Its rejection must not
  // stop them.
  const failed = fetchInTurn(() => Promise.reject(new Error("offline")), "piece");
  const last = fetchInTurn(piece("notice"), "rest");
  fetchInTurn(piece("drawer"), "piece");
  fetchInTurn(piece("orders"), "page");
  await expect(failed).rejects.toThrow("offline");
  expect(begun).toEqual(["orders"]);

  // Starts outside the queue, so "drawer" has to wait although "orders" is done.
  fetchAtOnce(piece("clicked")());
  await end("orders");
  expect(begun).toEqual(["orders", "clicked"]);
  await end("clicked");
  expect(begun).toEqual(["orders", "clicked", "drawer"]);
  await end("drawer");
  await end("notice");
  await last;
  expect(begun.at(-1)).toBe("notice");
});
