import { createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { orderTransport as transport } from "#app/runtime";
import type { StopAttemptResolution } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { type Tour, TourService } from "#sdk/gen/orders/v1/tour_pb";
import type { StopDecision } from "../rules/tour-decisions";
import { useRequestIds } from "./request-ids";
import { refreshTourPlanning } from "./tour-queries";
import { requireTour } from "./use-tour-draft-actions";

const tours = createClient(TourService, transport);
const meta = { silent: true };

export type FailedStopResolution = StopDecision & {
  tour: Tour;
  resolution: StopAttemptResolution;
  /** Behind which stop the work goes on; empty for the end of the tour. */
  afterStopId: string;
};

/** Says how a stop that was not possible goes on. */
export function useResolveFailedStop() {
  const queryClient = useQueryClient();
  const ids = useRequestIds();
  return useMutation({
    mutationFn: async ({ tour, stop, attempt, resolution, afterStopId }: FailedStopResolution) => {
      const { id, etag } = tour;
      const request = { id, etag, stopId: stop.stopId, attemptId: attempt.id, resolution, afterStopId };
      const resolved = requireTour(await ids.send("resolve-stop", request, tours.resolveFailedStop));
      await refreshTourPlanning(queryClient);
      return resolved;
    },
    meta,
  });
}

/** What the driver saw there. */
export function useStopAttemptPhotos(tourId: string, { id: attemptId, photoCount }: StopDecision["attempt"]) {
  const { data } = useQuery(
    TourService.method.getStopAttemptPhotos,
    { tourId, attemptId },
    { transport, meta, enabled: photoCount > 0 },
  );
  return data?.photos ?? [];
}
