/*
 * Glides a position to its target on animation frames, with ease giving the share of the way
 * covered. The last frame passes the target itself, so no rounding remains, and then reports the
 * end.
 */
import type { DesktopMapPosition } from "#sdk/map-frame";
import { ease } from "../motion/ease";

const DEFAULT_DURATION_MS = 600;

type PositionTween = {
  from: DesktopMapPosition;
  to: DesktopMapPosition;
  durationMs?: number;
  onFrame: (position: DesktopMapPosition) => void;
  onDone?: () => void;
};

/** Moves from one place to another, frame by frame. */
export function tweenPosition({ from, to, durationMs = DEFAULT_DURATION_MS, onFrame, onDone }: PositionTween) {
  let startedAt: number | undefined;
  let pending = requestAnimationFrame(step);

  function step(now: number): void {
    startedAt ??= now;
    // A duration of 0 ends on the first frame and avoids dividing by zero.
    const progress = durationMs > 0 ? Math.min((now - startedAt) / durationMs, 1) : 1;
    if (progress === 1) {
      onFrame(to);
      onDone?.();
      return;
    }
    // Requested before onFrame, so a cancel from within that callback still stops the next frame.
    pending = requestAnimationFrame(step);
    const share = ease(progress);
    onFrame({ lat: from.lat + (to.lat - from.lat) * share, lng: from.lng + (to.lng - from.lng) * share });
  }

  return { cancel: () => cancelAnimationFrame(pending) };
}
