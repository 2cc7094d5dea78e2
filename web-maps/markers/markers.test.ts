/*
 * Checks turning, grouping, content keys and the motion of a driver marker. Animation frames are
 * replaced by timeouts on a faked clock, so advancing the timers also plays the frames. The driver
 * test follows one marker from its path and first report to its end, and each step builds on the
 * one before.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createDriverMarker, type DriverMotionFrame } from "./driver-marker";
import { groupMarkers } from "./group-markers";
import { markerContentKey } from "./marker-content";
import { turnTo } from "./vehicle-marker";

const FRAME_MS = 16;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["performance", "setTimeout", "clearTimeout"] });
  vi.stubGlobal("requestAnimationFrame", (draw: (now: number) => void) =>
    setTimeout(() => draw(performance.now()), FRAME_MS),
  );
  // The stubbed frames hand out timeout ids, so clearTimeout is what cancels them.
  vi.stubGlobal("cancelAnimationFrame", clearTimeout);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// First row: 10 - 350 is -340, plus 540 makes 200, and 350 + 200 - 180 gives 370.
it.each([
  [10, 350, 370],
  [350, 10, -10],
  [10, 730, 730],
  [90, 90, 90],
])("turns to %d° from %d° by the shorter way, to %d°", (heading, angle, turned) => {
  expect(turnTo(heading, angle)).toBe(turned);
});

it("groups what overlaps at a zoom, and nothing beyond the last", () => {
  const items = [6.96, 6.961, 7.2].map((lng) => ({ position: { lat: 50.94, lng } }));
  const sizes = (zoom: number) =>
    groupMarkers(items, { zoom, radius: 40, maxZoom: 14 }).map((group) => group.items.length);
  // The outer two markers are 0.24° apart: about 3 pixels at zoom 4, but 175 at zoom 10, far
  // beyond the radius of 40. Zoom 15 is past maxZoom, so nothing is grouped.
  expect([4, 10, 15].map(sizes)).toEqual([[3], [2, 1], [1, 1, 1]]);
});

it("tells contents apart by all that is seen of them", () => {
  const avatar = { type: "avatar", initials: "JW", ringColor: "#192338" } as const;
  expect(markerContentKey({ ...avatar, selected: false, imageUrl: "" })).toBe(markerContentKey(avatar));
  expect(markerContentKey({ ...avatar, headingDegrees: 0 })).not.toBe(markerContentKey(avatar));
});

it("lets a driver glide along the route at ten frames a second, and stop", () => {
  const frames: DriverMotionFrame[] = [];
  const driver = createDriverMarker({
    config: {
      snapThresholdMeters: 20,
      teleportThresholdMeters: 500,
      correctionDurationMs: 1000,
      minMovingSpeedMps: 1,
      maxSpeedMps: 40,
    },
    onFrame: (frame) => frames.push(frame),
  });
  const fix = (latitude: number, speedMetersPerSecond: number) => ({
    latitude,
    longitude: 7,
    headingDegrees: 0,
    speedMetersPerSecond,
    timestampMs: 0,
  });
  driver.setPath([
    { latitude: 50, longitude: 7 },
    { latitude: 51, longitude: 7 },
  ]);
  driver.pushFix(fix(50.1, 10));
  vi.advanceTimersByTime(1000);
  expect(frames.length).toBeGreaterThan(7);
  expect(frames.length).toBeLessThan(12);

  driver.setLive(false);
  driver.pushFix(fix(50.101, 0));
  // Counted after the report, so a frame sent at once would not be noticed here, only later ones.
  const seen = frames.length;
  vi.advanceTimersByTime(1000);
  expect(frames).toHaveLength(seen);
  driver.setLive(true);
  vi.advanceTimersByTime(2000);
  expect(frames.at(-1)?.position.lat).toBeCloseTo(50.101, 6);
  // Once a standing driver has reached its place, no further frame may be waiting.
  expect(vi.getTimerCount()).toBe(0);

  driver.destroy();
  driver.pushFix(fix(50.2, 0));
  expect(vi.getTimerCount()).toBe(0);
});
