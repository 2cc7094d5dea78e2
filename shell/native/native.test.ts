/*
 * Checks that the navigation relay keeps places while no page listens and sends each once, and
 * that the badge's dot is round, with colours that fit its alpha.
 */
import { expect, it } from "vitest";
import type { DesktopNavigationTarget } from "#sdk/bridge";
import { drawBadgeDot } from "./badge-dot";
import { createNavigationRelay } from "./navigation-relay";

const orders: DesktopNavigationTarget = { type: "section", section: "orders" };
const inbox: DesktopNavigationTarget = { type: "section", section: "inbox" };

it("keeps places until a page listens, also after a reload", () => {
  const sent: DesktopNavigationTarget[] = [];
  const relay = createNavigationRelay((target) => sent.push(target));
  relay.deliver(orders);
  expect(sent).toEqual([]);
  relay.pageReady();
  relay.deliver(inbox);
  expect(sent).toEqual([orders, inbox]);
  relay.pageGone();
  relay.deliver(orders);
  expect(sent).toHaveLength(2);
  relay.pageReady();
  // The second call finds nothing left to send, so the place is not opened twice.
  relay.pageReady();
  expect(sent).toEqual([orders, inbox, orders]);
});

it("draws a round dot", () => {
  const pixels = drawBadgeDot(16);
  // Pixels run row by row with four bytes each, alpha last: pixel (8, 8) begins at byte 544 and
  // its alpha is byte 547.
  const alphaAt = (x: number, y: number) => pixels[(y * 16 + x) * 4 + 3];
  expect(pixels).toHaveLength(16 * 16 * 4);
  // The circle has its centre at 8 and a radius of 8 - 1 = 7. The nearest sample point of a corner
  // pixel is about 10.1 away, so its coverage is 0.
  expect([alphaAt(0, 0), alphaAt(15, 0), alphaAt(0, 15), alphaAt(15, 15)]).toEqual([0, 0, 0, 0]);
  expect(alphaAt(8, 8)).toBe(255);
  // The edge is soft, its colour multiplied by what it covers.
  const edge = pixels.subarray((8 * 16 + 1) * 4, (8 * 16 + 1) * 4 + 4);
  expect(edge[3]).toBeGreaterThan(0);
  // Colour and alpha are scaled by the same coverage, and alpha starts from 255, so no channel can
  // exceed it.
  expect(Math.max(...edge.subarray(0, 3))).toBeLessThanOrEqual(edge[3] ?? 0);
});
