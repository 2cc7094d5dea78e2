import type { Timestamp } from "@bufbuild/protobuf/wkt";
import type { OrderLoadingTime } from "#sdk/gen/orders/v1/order_pb";

type Share = { usedSeconds: number; totalSeconds: number };

export type StopClockReading = {
  label: "waiting" | "waitingAndLoading";
  /** The clock has not started yet, runs, or nothing included is left. */
  phase: "early" | "running" | "usedUp";
  /** Until it starts, else what is left or by how much it is exceeded. */
  seconds: number;
  /** Negative when it is exceeded. */
  remainingSeconds: number;
  startsAt: Timestamp | undefined;
  /** Further time is charged. */
  paidWaiting: boolean;
  waiting: Share;
  loading?: Share;
};

/** What is left of the time that an order includes for this stop. Times are readings of the page's clock, in milliseconds. */
export function evaluateStopClock(
  state: Pick<OrderLoadingTime, "bookedMinutes" | "elapsedSeconds" | "stopClock"> | undefined,
  receivedAt: number,
  now: number,
): StopClockReading | undefined {
  const clock = state?.stopClock;
  if (!clock || clock.stopped) return undefined;
  const elapsed = Math.max(0, (now - receivedAt) / 1000);
  const startsIn = Number(clock.startsInSeconds);
  const untilStart = Math.max(0, startsIn - elapsed);
  const running = Math.max(0, elapsed - startsIn);
  const remaining = Number(clock.includedRemainingSeconds) - running;

  const freeTotal = Math.max(0, clock.freeMinutes) * 60;
  const waited = Math.min(freeTotal, Number(clock.waitingElapsedSeconds));
  const loadingTotal = Math.max(0, state.bookedMinutes) * 60;
  // Waiting counts first, then loading.
  const loaded = Number(state.elapsedSeconds) + Math.max(0, running - (freeTotal - waited));
  const phase = untilStart > 0 ? "early" : remaining <= 0 ? "usedUp" : "running";
  return {
    label: loadingTotal > 0 ? "waitingAndLoading" : "waiting",
    phase,
    seconds: Math.floor(phase === "early" ? untilStart : Math.abs(remaining)),
    remainingSeconds: Math.floor(remaining),
    startsAt: clock.startsAt,
    paidWaiting: clock.paidWaiting,
    waiting: { usedSeconds: Math.min(freeTotal, waited + running), totalSeconds: freeTotal },
    ...(loadingTotal > 0 && {
      loading: { usedSeconds: Math.min(loadingTotal, loaded), totalSeconds: loadingTotal },
    }),
  };
}

/** How long a customer may still let his driver wait for free, at the moment of the reading. */
export function freeWaitingSeconds(state: Parameters<typeof evaluateStopClock>[0]): number {
  const clock = evaluateStopClock(state, 0, 0);
  if (!clock) return 0;
  const untilStart = clock.phase === "early" ? clock.seconds : 0;
  return untilStart + clock.waiting.totalSeconds - clock.waiting.usedSeconds;
}
