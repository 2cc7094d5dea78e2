import type { DesktopMapPosition } from "#sdk/map-frame";
import {
  addPositionFix,
  type Coordinates,
  createPositionSmoothing,
  measurePath,
  type PositionFix,
  type PositionSmoothingConfig,
  setTrackedPath,
  smoothedPosition,
} from "../motion";

const FRAME_INTERVAL_MS = 100;

export type DriverMotionFrame = { position: DesktopMapPosition; headingDegrees: number };

type DriverMarkerOptions = { config: PositionSmoothingConfig; onFrame: (frame: DriverMotionFrame) => void };

/**
 * Turns the reports of where a driver is into a marker that glides along the route. For maps that follow one driver.
 * @public
 */
export function createDriverMarker({ config, onFrame }: DriverMarkerOptions) {
  let motion = createPositionSmoothing(config);
  let isLive = true;
  let isDestroyed = false;
  let pending: number | undefined;
  let emittedAt = Number.NEGATIVE_INFINITY;
  let emitted: DriverMotionFrame | undefined;

  function schedule(): void {
    if (pending === undefined && isLive && !isDestroyed) pending = requestAnimationFrame(step);
  }

  function pause(): void {
    if (pending !== undefined) cancelAnimationFrame(pending);
    pending = undefined;
  }

  function step(): void {
    pending = undefined;
    const now = performance.now();
    const sample = smoothedPosition(motion, now);
    if (!sample) return;
    const { latitude: lat, longitude: lng, bearingDegrees: headingDegrees, phase } = sample;
    const rests = phase === "idle" || phase === "frozen";
    const isDue = phase === "correcting" || now - emittedAt >= FRAME_INTERVAL_MS;
    const isNew =
      lat !== emitted?.position.lat || lng !== emitted.position.lng || headingDegrees !== emitted.headingDegrees;
    if (isDue && isNew) {
      emittedAt = now;
      emitted = { position: { lat, lng }, headingDegrees };
      onFrame(emitted);
    }
    // The last frame must not be lost because it came too soon.
    if (!rests || (isNew && !isDue)) schedule();
  }

  return {
    setPath(points: readonly Coordinates[] | undefined): void {
      const path = points && points.length >= 2 ? measurePath(points) : undefined;
      motion = setTrackedPath(motion, path, performance.now());
      schedule();
    },
    pushFix(fix: PositionFix): void {
      motion = addPositionFix(motion, fix, performance.now());
      schedule();
    },
    /** A marker that nobody sees stands still. */
    setLive(live: boolean): void {
      if (live === isLive) return;
      isLive = live;
      if (live) schedule();
      else pause();
    },
    /** Forgets the driver's way so far; the route stays. */
    reset(): void {
      motion = { ...createPositionSmoothing(config), path: motion.path };
      emitted = undefined;
      pause();
    },
    destroy(): void {
      isDestroyed = true;
      pause();
    },
  };
}
