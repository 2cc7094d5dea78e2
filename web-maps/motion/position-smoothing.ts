import { ease } from "./ease";
import {
  type Coordinates,
  greatCircleMeters,
  type Position,
  pointAlongPath,
  projectOntoPath,
  type TrackedPath,
} from "./path";

/** One report of where a vehicle is. */
export type PositionFix = Coordinates & {
  headingDegrees: number;
  speedMetersPerSecond?: number;
  timestampMs: number;
};

export type PositionSmoothingConfig = {
  /** A report this close to the route counts as on it. */
  snapThresholdMeters: number;
  /** A marker further away than this from its new place jumps there. */
  teleportThresholdMeters: number;
  correctionDurationMs: number;
  minMovingSpeedMps: number;
  maxSpeedMps: number;
};

/** What is known of one moving marker. Every operation returns a new state. */
export type PositionSmoothingState = {
  config: PositionSmoothingConfig;
  path?: TrackedPath;
  fix?: PositionFix;
  fixAppliedAtMs: number;
  fixPoint?: Position;
  snapped: boolean;
  speedMps: number;
  correctionFrom: Position | null;
  correctionStartedAtMs: number;
  prevRawFix?: PositionFix;
};

/**
 * `correcting`: on the way to where the last report says it is. `moving`: driving on along the route. `idle`: standing.
 * `frozen`: no report has come for so long that nobody knows how far it has got.
 */
export type MotionPhase = "correcting" | "moving" | "idle" | "frozen";

export type SmoothedPosition = Position & { phase: MotionPhase };

const MIN_FIX_INTERVAL_MS = 250;
const MAX_FIX_INTERVAL_MS = 30_000;
const MIN_CORRECTION_METERS = 0.01;
/** How long a marker drives on without a new report. */
const MAX_ADVANCE_MS = 10_000;

export function createPositionSmoothing(config: PositionSmoothingConfig): PositionSmoothingState {
  return {
    config,
    fixAppliedAtMs: 0,
    snapped: false,
    speedMps: 0,
    correctionFrom: null,
    correctionStartedAtMs: 0,
  };
}

export function estimateFixSpeed({ config, prevRawFix }: PositionSmoothingState, fix: PositionFix): number {
  let speed = 0;
  const elapsedMs = prevRawFix ? fix.timestampMs - prevRawFix.timestampMs : 0;
  if (fix.speedMetersPerSecond !== undefined && Number.isFinite(fix.speedMetersPerSecond)) {
    speed = fix.speedMetersPerSecond;
  } else if (prevRawFix && elapsedMs >= MIN_FIX_INTERVAL_MS && elapsedMs <= MAX_FIX_INTERVAL_MS) {
    speed = greatCircleMeters(prevRawFix, fix) / (elapsedMs / 1000);
  }
  const limited = Math.min(Math.max(speed, 0), config.maxSpeedMps);
  return limited < config.minMovingSpeedMps ? 0 : limited;
}

export function applyPositionFix(
  state: PositionSmoothingState,
  fix: PositionFix,
  appliedAtMs: number,
  drawn: Position | null,
  speedMps: number,
): PositionSmoothingState {
  const { config, path } = state;
  const projection = path && projectOntoPath(path, fix);
  const snapped = projection !== undefined && projection.crossTrackMeters <= config.snapThresholdMeters;
  const { latitude, longitude, bearingDegrees, distanceAlongMeters } =
    snapped && projection ? projection : { ...fix, bearingDegrees: fix.headingDegrees, distanceAlongMeters: undefined };
  const fixPoint: Position = { latitude, longitude, bearingDegrees, distanceAlongMeters };

  let correctionFrom: Position | null = null;
  const gap = drawn ? greatCircleMeters(drawn, fixPoint) : 0;
  if (drawn && gap > MIN_CORRECTION_METERS && gap <= config.teleportThresholdMeters) {
    const followsRoute = path && snapped && state.snapped;
    correctionFrom = {
      latitude: drawn.latitude,
      longitude: drawn.longitude,
      bearingDegrees: drawn.bearingDegrees,
      distanceAlongMeters: followsRoute ? projectOntoPath(path, drawn).distanceAlongMeters : undefined,
    };
  }
  return {
    ...state,
    fix,
    fixAppliedAtMs: appliedAtMs,
    fixPoint,
    snapped,
    speedMps,
    correctionFrom,
    correctionStartedAtMs: correctionFrom ? appliedAtMs : 0,
  };
}

/** Where the vehicle should be by now: on its route it drives on at its last speed, elsewhere it waits for a report. */
function currentPosition({ fixPoint, path, speedMps, fixAppliedAtMs }: PositionSmoothingState, atMs: number) {
  if (!fixPoint || !path || fixPoint.distanceAlongMeters === undefined || speedMps === 0) return fixPoint;
  const elapsedMs = Math.min(Math.max(atMs - fixAppliedAtMs, 0), MAX_ADVANCE_MS);
  const distance = Math.min(fixPoint.distanceAlongMeters + (speedMps * elapsedMs) / 1000, path.totalMeters);
  return { ...pointAlongPath(path, distance), distanceAlongMeters: distance };
}

function phaseAt(state: PositionSmoothingState, atMs: number): MotionPhase {
  const { config, correctionFrom, correctionStartedAtMs, fixAppliedAtMs, fixPoint, speedMps } = state;
  if (correctionFrom && atMs - correctionStartedAtMs < config.correctionDurationMs) return "correcting";
  if (speedMps === 0 || fixPoint?.distanceAlongMeters === undefined) return "idle";
  return atMs - fixAppliedAtMs < MAX_ADVANCE_MS ? "moving" : "frozen";
}

/** Where to draw the marker at a moment; null before the first report. */
export function smoothedPosition(state: PositionSmoothingState, atMs: number): SmoothedPosition | null {
  const { config, path, correctionFrom, correctionStartedAtMs } = state;
  const current = currentPosition(state, atMs);
  if (!current) return null;
  const phase = phaseAt(state, atMs);
  if (phase !== "correcting" || !correctionFrom) return { ...current, phase };

  const elapsed = (atMs - correctionStartedAtMs) / config.correctionDurationMs;
  const progress = ease(Math.min(Math.max(elapsed, 0), 1));
  const towards = (from: number, to: number) => from + (to - from) * progress;
  if (path && correctionFrom.distanceAlongMeters !== undefined && current.distanceAlongMeters !== undefined) {
    const distance = towards(correctionFrom.distanceAlongMeters, current.distanceAlongMeters);
    return { ...pointAlongPath(path, distance), distanceAlongMeters: distance, phase };
  }
  return {
    latitude: towards(correctionFrom.latitude, current.latitude),
    longitude: towards(correctionFrom.longitude, current.longitude),
    bearingDegrees: current.bearingDegrees,
    phase,
  };
}

/** Takes in a report at the moment it arrives. */
export function addPositionFix(state: PositionSmoothingState, fix: PositionFix, atMs: number): PositionSmoothingState {
  const speed = estimateFixSpeed(state, fix);
  return { ...applyPositionFix(state, fix, atMs, smoothedPosition(state, atMs), speed), prevRawFix: fix };
}

/** Gives the marker another route, or none; it stays where it is and eases over to its place there. */
export function setTrackedPath(
  state: PositionSmoothingState,
  path: TrackedPath | undefined,
  atMs: number,
): PositionSmoothingState {
  const moved = { ...state, path };
  if (!state.fix) return moved;
  return applyPositionFix({ ...moved, snapped: false }, state.fix, atMs, smoothedPosition(state, atMs), state.speedMps);
}
