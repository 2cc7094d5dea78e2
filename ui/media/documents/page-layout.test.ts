/*
 * Checks the layout arithmetic on worked numbers, including an unknown viewer width and a canvas
 * too large for the pixel limit.
 */
import { expect, it } from "vitest";
import { canvasDensity, pageAt, pageHeight, pageWidth } from "./page-layout";

it("lays pages out within the viewer and within memory", () => {
  expect([pageWidth(0, 1), pageWidth(500, 1), pageWidth(1200, 1.5)]).toEqual([800, 452, 1200]);
  expect([pageHeight(210), pageHeight(100, { width: 50, height: 20 })]).toEqual([297, 40]);
  expect(canvasDensity({ width: 800, height: 1131 }, 2)).toBe(2);
  expect(canvasDensity({ width: 4000, height: 16_000 }, 2)).toBe(0.5);
});

it.each([
  [0, 1],
  [820, 1],
  [900, 2],
  [5000, 3],
])("%s pixels down stands page %s", (scrollTop, page) => {
  // The line read is 300 below the top: 820 reaches 1120, short of 1179.
  expect(pageAt([24, 1179, 2334], scrollTop, 900)).toBe(page);
});
