/*
 * Runs a search for a better stop order and turns its state into a message or a proposal. `start`
 * stores the id of the run, polling then delivers the run, and everything shown is derived from it
 * on each render. A proposal that equals the saved order becomes a message instead. `apply` sends
 * the proposed stops of the run that is held, and `clear` drops both run and message.
 */
import { useState } from "react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { TourOptimizationState } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { savedStopOrder } from "../rules/tour-stop-order";
import { inSequence, stopOutcomeKey } from "../rules/tour-stops";
import { revisionRequest } from "./use-tour-revision";
import {
  optimizationFailureKey,
  optimizationRequest,
  optimizationStart,
  useTourOptimizationRun,
  useTourRouteOptimizer,
} from "./use-tour-route-optimizer";

type Message = { text: string; isAlert: boolean };

/** Looks for a quicker order of a tour's stops and holds it until somebody has decided about it. */
export function useTourOptimization(tour: Tour) {
  const t = useTranslations("dashboardPlaceOrder");
  const tOptimizer = useTranslations("fleetScheduler.tourPlanner.optimizer");
  const optimizer = useTourRouteOptimizer();
  const [runId, setRunId] = useState<string>();
  const [problem, setProblem] = useState<Message>();
  const reading = useTourOptimizationRun(runId);
  const { data: run } = reading;
  // The search goes on; what it has found comes as soon as the platform answers again.
  const hasFailed = reading.error !== null || hasFailedToLoad(reading);

  const { PREVIEW_READY, INFEASIBLE, FAILED, CANCELLED } = TourOptimizationState;
  const isDone = run !== undefined && [PREVIEW_READY, INFEASIBLE, FAILED, CANCELLED].includes(run.state);
  const saved = inSequence(tour.stops);
  // Compares place by place, with keys built in the format of `stopOutcomeKey`: order o1 at
  // waypoint w2 gives "o1|w2". A proposed stop beyond the end of the saved list makes the orders
  // differ.
  const isSameOrder = run?.proposedStops.every((stop, place) => {
    const held = saved[place];
    return held && stopOutcomeKey(held) === `${stop.orderId}|${stop.waypoint?.waypointId ?? ""}`;
  });
  const isFound = run?.state === PREVIEW_READY && !isSameOrder;

  // The order of the checks matters: a failed reading wins over the last known run, and a
  // cancelled run says nothing. A ready preview that gets past the second check can only be the
  // order the tour already has.
  function outcome(): Message | undefined {
    if (hasFailed) return { text: t("routeOptimizationFailed"), isAlert: true };
    if (!run || !isDone || isFound || run.state === CANCELLED) return undefined;
    if (run.state === PREVIEW_READY) return { text: t("routeAlreadyOptimal"), isAlert: false };
    const key = optimizationFailureKey(run);
    return { text: key ? tOptimizer(key) : t("routeOptimizationFailed"), isAlert: true };
  }

  return {
    isRunning: optimizer.start.isPending || (runId !== undefined && !isDone && !hasFailed),
    message: problem ?? outcome(),
    /** The better order, with what it saves. */
    proposal: isFound
      ? {
          previewId: run.previewId,
          stops: savedStopOrder(saved, run.proposedStops.map(toStop)) ?? [],
          cost: run.proposedMetrics,
          baseline: run.currentMetrics,
        }
      : undefined,
    isApplying: optimizer.apply.isPending,
    // Forgets the run on this side only; no cancel request is sent.
    clear(): void {
      setProblem(undefined);
      setRunId(undefined);
    },
    // Takes the tour as an argument, so a caller can search on one that is newer than the tour
    // last rendered.
    async start(of: Tour): Promise<void> {
      // The first stop by sequence gives the starting point; without a resolved location there, no
      // search begins.
      const startLocation = optimizationStart(inSequence(of.stops));
      if (!startLocation) return;
      try {
        const { run: begun } = await optimizer.start.mutateAsync(optimizationRequest(of.id, startLocation));
        setRunId(begun?.id);
      } catch {
        setProblem({ text: t("routeOptimizationFailed"), isAlert: true });
      }
    },
    // Uses the id and etag of the tour as rendered now, not of the one the search was started
    // with.
    apply: (previewId: string) =>
      optimizer.apply.mutateAsync(revisionRequest(tour, { previewId, proposedStops: run?.proposedStops ?? [] })),
  };

  function toStop(
    { orderId, waypoint }: { orderId: string; waypoint?: Tour["stops"][number]["waypoint"] },
    place: number,
  ) {
    // Carries only the three fields set here, hence the cast. Sequence counts from 1, so place 0
    // becomes 1.
    return { orderId, waypoint, sequence: place + 1 } as Tour["stops"][number];
  }
}

export type TourOptimization = ReturnType<typeof useTourOptimization>;
