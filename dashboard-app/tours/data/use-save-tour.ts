import { createClient } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { orderTransport as transport } from "#app/runtime";
import { type Tour, TourService, type TourStop } from "#sdk/gen/orders/v1/tour_pb";
import type { StopMoveCheck } from "../rules/stop-constraint-text";
import { checkStopOrder, savedStopOrder, tourStopChanges } from "../rules/tour-stop-order";
import { inSequence } from "../rules/tour-stops";
import { useRequestIds } from "./request-ids";
import { refreshTourPlanning } from "./tour-queries";
import { type PlanDraftInput, useTourDraftActions } from "./use-tour-draft-actions";

const tours = createClient(TourService, transport);

export type TourEdits = {
  tour: Tour;
  stops: readonly TourStop[];
  /** Driver, vehicle and shift, when they have to be sent. */
  plan?: Omit<PlanDraftInput, "tour"> | undefined;
};

/** How far saving has come. Whatever is saved stays, so the next attempt begins from this tour. */
export type TourSaveResult =
  | { kind: "saved"; tour: Tour; wasPlanned: boolean }
  | { kind: "refused"; tour: Tour; check: StopMoveCheck }
  | { kind: "failed"; tour: Tour; error: unknown };

/** Saves what was changed about a tour, step by step; each step builds on the tour that the one before has answered. */
export function useSaveTour() {
  const queryClient = useQueryClient();
  const ids = useRequestIds();
  const actions = useTourDraftActions();

  async function save({ tour: held, stops, plan }: TourEdits): Promise<TourSaveResult> {
    let tour = held;
    try {
      const { removed, added } = tourStopChanges(inSequence(held.stops), inSequence(stops));
      for (const orderId of removed) tour = await actions.removeOrder(tour, orderId);
      if (added.length > 0) tour = await actions.addSelectedOrders({ tour, orderIds: added });

      const saved = inSequence(tour.stops);
      const wanted = savedStopOrder(saved, stops);
      if (wanted?.some((stop, place) => stop !== saved[place])) {
        const check = checkStopOrder(wanted, tour.stopDependencies);
        if (!check.valid) return { kind: "refused", tour, check };
        const request = { id: tour.id, etag: tour.etag, stopIds: wanted.map(({ stopId }) => stopId) };
        const answer = await ids.send("reorder", request, tours.reorderTourStops);
        tour = answer.tour ?? tour;
        await refreshTourPlanning(queryClient);
      }
      const isPlannable = plan !== undefined && tour.stops.length > 0;
      if (isPlannable) tour = await actions.planDraft({ tour, ...plan });
      return { kind: "saved", tour, wasPlanned: isPlannable };
    } catch (error) {
      return { kind: "failed", tour, error };
    }
  }
  const { mutateAsync, isPending } = useMutation({ mutationFn: save, meta: { silent: true } });
  return { save: mutateAsync, isSaving: isPending };
}
