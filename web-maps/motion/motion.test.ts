/*
 * Checks the geometry of a route and the smoothing of reported positions. Places are written as
 * metres from a point on the equator, where degrees of latitude and longitude are equally long, so
 * expected values read as metres. Each smoothing state is passed on to the next call and the time
 * is an argument, so no clock has to be faked.
 */
import { describe, expect, it } from "vitest";
import { measurePath, pointAlongPath, projectOntoPath } from "./path";
import {
  addPositionFix,
  createPositionSmoothing,
  estimateFixSpeed,
  type PositionFix,
  setTrackedPath,
  smoothedPosition,
} from "./position-smoothing";

/**
 * An earth radius of 6,371,000 m times pi / 180, the same sphere that the path functions measure
 * on.
 */
const METERS_PER_DEGREE = 111_194.93;
/** A place so many metres north and east of a point on the equator. */
const place = (north: number, east = 0) => ({
  latitude: north / METERS_PER_DEGREE,
  longitude: east / METERS_PER_DEGREE,
});
const fix = (north: number, east: number, timestampMs: number, more: Partial<PositionFix> = {}): PositionFix => ({
  ...place(north, east),
  headingDegrees: 77,
  timestampMs,
  ...more,
});
const config = {
  snapThresholdMeters: 20,
  teleportThresholdMeters: 200,
  correctionDurationMs: 1000,
  minMovingSpeedMps: 1,
  maxSpeedMps: 40,
};
// A kilometre north, then one east.
const route = measurePath([place(0), place(1000), place(1000, 1000)]);
/**
 * A missing position becomes NaN, which matches none of the expected numbers, instead of passing
 * for 0.
 */
const northOf = (position: { latitude: number } | null) =>
  Math.round((position?.latitude ?? Number.NaN) * METERS_PER_DEGREE);

it("finds places on a route", () => {
  expect(route.totalMeters).toBeCloseTo(2000, 0);
  expect(projectOntoPath(route, place(400, 5))).toMatchObject({ bearingDegrees: 0 });
  expect(projectOntoPath(route, place(400, 5)).distanceAlongMeters).toBeCloseTo(400, 0);
  // As far from the first part as from the second: the first counts.
  expect(projectOntoPath(route, place(900, 100)).bearingDegrees).toBe(0);
  expect([-5, 9999].map((meters) => pointAlongPath(route, meters))).toMatchObject([place(0), place(1000, 1000)]);
  expect(pointAlongPath(route, 1500).bearingDegrees).toBeCloseTo(90, 3);
});

describe("a marker", () => {
  const empty = createPositionSmoothing(config);
  const onRoute = setTrackedPath(empty, route, 0);
  const standing = { speedMetersPerSecond: 0 };

  // With a threshold of 20 m, 5 m is near enough to take the route's bearing of 0, while 30 m
  // keeps the reported 77.
  it.each([
    { name: "5 m beside its route", east: 5, snapped: true, bearing: 0 },
    { name: "30 m beside its route", east: 30, snapped: false, bearing: 77 },
  ])("$name is snapped: $snapped", ({ east, snapped, bearing }) => {
    const state = addPositionFix(onRoute, fix(100, east, 0, standing), 0);
    expect(state.snapped).toBe(snapped);
    expect(smoothedPosition(state, 0)).toMatchObject({ phase: "idle", bearingDegrees: bearing });
  });

  // A step of 100 m is below the teleport threshold of 200 and is corrected within 1000 ms, so
  // after 500 ms the marker is at 150. A step of 300 m is taken at once, and half a centimetre
  // starts no correction.
  it.each([
    { name: "glides to a place nearby", north: 200, phase: "correcting", halfway: 150 },
    { name: "jumps to one far away", north: 400, phase: "idle", halfway: 400 },
    { name: "stays when the report says the same", north: 100.005, phase: "idle", halfway: 100 },
  ])("$name", ({ north, phase, halfway }) => {
    const first = addPositionFix(onRoute, fix(100, 0, 0, standing), 0);
    const second = addPositionFix(first, fix(north, 0, 5000, standing), 5000);
    expect(smoothedPosition(second, 5500)?.phase).toBe(phase);
    expect(northOf(smoothedPosition(second, 5500))).toBe(halfway);
    expect(northOf(smoothedPosition(second, 6000))).toBe(Math.round(north));
  });

  it("drives on along its route until nobody knows where it is", () => {
    const state = addPositionFix(onRoute, fix(100, 0, 0, { speedMetersPerSecond: 10 }), 0);
    // At 10 m/s the marker is 40 m further after 4 s and 100 m further after 10 s. There it stops,
    // and a minute after the report it still stands at 200.
    expect([0, 4000, 10_000, 60_000].map((at) => northOf(smoothedPosition(state, at)))).toEqual([100, 140, 200, 200]);
    expect([4000, 60_000].map((at) => smoothedPosition(state, at)?.phase)).toEqual(["moving", "frozen"]);
    expect(smoothedPosition(empty, 0)).toBeNull();
  });

  // From the top: 10 m in one second give 10 m/s; reports 100 ms or 31 s apart give no speed; 0.5
  // m/s is under the minimum and counts as standing; 100 m/s is capped at 40; a reported speed of
  // 3 wins over the measured 10.
  it.each([
    [fix(10, 0, 1000), 10],
    [fix(10, 0, 100), 0],
    [fix(10, 0, 31_000), 0],
    [fix(0.5, 0, 1000), 0],
    [fix(100, 0, 1000), 40],
    [fix(10, 0, 1000, { speedMetersPerSecond: 3 }), 3],
  ])("reported at %j drives at %d m/s", (next, speed) => {
    expect(estimateFixSpeed({ ...empty, prevRawFix: fix(0, 0, 0) }, next)).toBeCloseTo(speed, 3);
  });
});
