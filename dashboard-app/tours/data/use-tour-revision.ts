import { Code, ConnectError } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useChange } from "#app/runtime/changes";
import { type ProposedTourStop, type Tour, TourChangeOrigin } from "#sdk/gen/orders/v1/tour_pb";
import { inSequence, stopOutcomeKey } from "../rules/tour-stops";
import { refreshTourPlanning } from "./tour-queries";
import { type TourRequest, tourChange, tourClient, useTourChange } from "./use-tour-change";

export type ProposedStop = Pick<ProposedTourStop, "orderId" | "waypoint">;
/** A change of the stops that the platform has looked at. */
export type LookedAtRevision = { previewId: string; proposedStops: readonly ProposedStop[] };

type Application = TourRequest & { previewId: string; stops: string[] };

const application = (name: string) => ({
  name,
  send: ({ stops, ...request }: Application & { requestId: string }) => tourClient.applyTourRevision(request),
  isMade: (tour: Tour, { stops }: Application) => inSequence(tour.stops).map(stopOutcomeKey).join() === stops.join(),
});
const REVISION = application("revision");
const OPTIMIZATION = application("optimization");

export const revisionRequest = ({ id, etag }: Tour, { previewId, proposedStops }: LookedAtRevision) => ({
  ...{ id, etag, previewId },
  stops: proposedStops.map(stopOutcomeKey),
});

/** A dispatcher's change of the stops: what it would mean, and then the change itself. */
export function useTourRevision() {
  const preview = useChange({
    send: async ({ tour: { id, etag }, stops }: { tour: Tour; stops: readonly ProposedStop[] }) => {
      const proposedStops = stops.map(({ orderId, waypoint }) => ({ orderId, waypoint }));
      const request = { id, etag, source: TourChangeOrigin.DISPATCHER, proposedStops };
      const { preview: answer } = await tourClient.previewTourRevision(request);
      if (!answer) throw new Error("TourService preview did not include a preview");
      return answer;
    },
    ifUnanswered: "again",
  });
  const apply = useTourChange(REVISION);
  return {
    preview: (tour: Tour, stops: readonly ProposedStop[]) => preview.mutateAsync({ tour, stops }),
    apply: (tour: Tour, revision: LookedAtRevision) => apply.mutateAsync(revisionRequest(tour, revision)),
    isPreviewing: preview.isPending,
    isApplying: apply.isPending,
  };
}

/** After these the tour is no longer what the screen shows. */
const OUTDATED: readonly Code[] = [Code.Aborted, Code.FailedPrecondition, Code.NotFound];

/** Takes over a better order of stops that the platform has found. */
export function useApplyOptimization() {
  const queryClient = useQueryClient();
  // Nobody waits for the screens behind.
  const refresh = () => void refreshTourPlanning(queryClient).catch(() => {});
  return useChange({
    ...tourChange(OPTIMIZATION),
    onSuccess: refresh,
    onError: (error) => {
      if (OUTDATED.includes(ConnectError.from(error).code)) refresh();
    },
  });
}
