import { useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { orderTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { StopAttemptResolution } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { type Tour, TourService } from "#sdk/gen/orders/v1/tour_pb";
import { decisionNeededStops, type StopDecision } from "../rules/tour-decisions";
import { refreshTourPlanning } from "./tour-queries";
import { readTour, type TourRequest, tourChange, tourClient } from "./use-tour-change";

type Resolution = TourRequest & {
  stopId: string;
  attemptId: string;
  resolution: StopAttemptResolution;
  /** Behind which stop the work goes on; empty for the end of the tour. */
  afterStopId: string;
};

const RESOLUTION = tourChange({
  name: "resolve-stop",
  send: tourClient.resolveFailedStop,
  isMade({ stops }: Tour, { stopId, resolution }: Resolution) {
    const stop = stops.find((entry) => entry.stopId === stopId);
    return (stop?.latestAttempt?.resolution ?? StopAttemptResolution.REMOVED_FROM_TOUR) === resolution;
  },
});

/** Says how a stop that was not possible goes on. Once a colleague was quicker, the screens show what he has decided. */
export function useResolveFailedStop() {
  const queryClient = useQueryClient();
  const refresh = () => refreshTourPlanning(queryClient);
  return useChange({ ...RESOLUTION, onSuccess: refresh, onError: () => void refresh().catch(() => {}) });
}

/** Whether somebody has decided about a stop by now. */
export const isDecided = async (tourId: string, attemptId: string): Promise<boolean> =>
  !decisionNeededStops(await readTour(tourId)).some(({ attempt }) => attempt.id === attemptId);

/** What the driver saw there. */
export function useStopAttemptPhotos(tourId: string, { id: attemptId, photoCount }: StopDecision["attempt"]) {
  return useQuery(
    TourService.method.getStopAttemptPhotos,
    { tourId, attemptId },
    { transport, enabled: photoCount > 0, select: ({ photos }) => photos, meta: { silent: true } },
  );
}
