/*
 * Checks where the window opens for different saved states on two displays side by side. Each row
 * gives a saved state and the bounds expected from it.
 */
import { expect, it } from "vitest";
import { computeWindowPlacement } from "./placement";

/**
 * Starts at y 25, so a window saved at y -40 is moved down to 25.
 */
const primary = { x: 0, y: 25, width: 1920, height: 1055 };
const second = { x: 1920, y: 0, width: 1280, height: 800 };
const saved = (x: number, y: number, width = 1200, height = 800) => ({
  bounds: { x, y, width, height },
  maximized: true,
  fullScreen: true,
});

it.each([
  { name: "first start", state: null, bounds: { x: 240, y: 103, width: 1440, height: 900 }, fullScreen: false },
  { name: "as it was left", state: saved(100, 80), bounds: saved(100, 80).bounds, fullScreen: true },
  {
    name: "half off a display, title strip in reach",
    state: saved(1800, 80),
    bounds: { x: 1800, y: 80, width: 1200, height: 800 },
    fullScreen: true,
  },
  {
    name: "larger than its display",
    state: saved(1920, 0, 1900, 1000),
    bounds: { x: 1920, y: 0, width: 1280, height: 800 },
    fullScreen: true,
  },
  {
    name: "stretched from a display that has gone",
    state: saved(-1920, 80, 3840),
    bounds: { x: 0, y: 80, width: 1920, height: 800 },
    fullScreen: true,
  },
  {
    name: "display gone",
    state: saved(5000, 80),
    bounds: { x: 720, y: 80, width: 1200, height: 800 },
    fullScreen: false,
  },
  {
    name: "title strip above every display",
    state: saved(100, -40),
    bounds: { x: 100, y: 25, width: 1200, height: 800 },
    fullScreen: false,
  },
])("$name", ({ state, bounds, fullScreen }) => {
  // Maximized survives the loss of a display, while full screen does not.
  expect(computeWindowPlacement(state, [primary, second], primary)).toEqual({
    bounds,
    maximized: state !== null,
    fullScreen,
  });
});
