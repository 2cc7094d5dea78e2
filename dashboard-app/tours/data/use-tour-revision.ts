import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { orderTransport as transport } from "#app/runtime";
import { type ProposedTourStop, type Tour, TourChangeOrigin, TourService } from "#sdk/gen/orders/v1/tour_pb";
import { useRequestIds } from "./request-ids";
import { refreshTourPlanning } from "./tour-queries";
import { requireTour } from "./use-tour-draft-actions";

const tours = createClient(TourService, transport);
const meta = { silent: true };

export type ProposedStop = Pick<ProposedTourStop, "orderId" | "waypoint">;

/** A dispatcher's change of the stops: what it would mean, and then the change itself. */
export function useTourRevision() {
  const queryClient = useQueryClient();
  const ids = useRequestIds();
  const preview = useMutation({
    mutationFn: async ({ tour: { id, etag }, stops }: { tour: Tour; stops: readonly ProposedStop[] }) => {
      const proposedStops = stops.map(({ orderId, waypoint }) => ({ orderId, waypoint }));
      const request = { id, etag, source: TourChangeOrigin.DISPATCHER, proposedStops };
      const { preview: answer } = await tours.previewTourRevision(request);
      if (!answer) throw new Error("TourService preview did not include a preview");
      return answer;
    },
    meta,
  });
  const apply = useMutation({
    mutationFn: async ({ tour: { id, etag }, previewId }: { tour: Tour; previewId: string }) => {
      const tour = requireTour(await ids.send("revision", { id, etag, previewId }, tours.applyTourRevision));
      await refreshTourPlanning(queryClient);
      return tour;
    },
    meta,
  });
  return {
    preview: (tour: Tour, stops: readonly ProposedStop[]) => preview.mutateAsync({ tour, stops }),
    apply: (tour: Tour, previewId: string) => apply.mutateAsync({ tour, previewId }),
    isPreviewing: preview.isPending,
    isApplying: apply.isPending,
  };
}

/** After these the tour is no longer what the screen shows. */
const OUTDATED: readonly Code[] = [Code.Aborted, Code.FailedPrecondition, Code.NotFound];

/** Takes over a better order of stops that the platform has found. */
export function useApplyOptimization() {
  const queryClient = useQueryClient();
  const ids = useRequestIds();
  // Nobody waits for the screens behind.
  const refresh = () => void refreshTourPlanning(queryClient).catch(() => {});
  return useMutation({
    mutationFn: async ({ tour: { id, etag }, previewId }: { tour: Tour; previewId: string }) =>
      requireTour(await ids.send("optimization", { id, etag, previewId }, tours.applyTourRevision)),
    meta,
    onSuccess: refresh,
    onError: (error) => {
      if (OUTDATED.includes(ConnectError.from(error).code)) refresh();
    },
  });
}
