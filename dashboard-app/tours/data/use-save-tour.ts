import { useChange } from "#app/runtime/changes";
import type { Tour, TourStop } from "#sdk/gen/orders/v1/tour_pb";
import type { StopMoveCheck } from "../rules/stop-constraint-text";
import { checkStopOrder, savedStopOrder, tourStopChanges } from "../rules/tour-stop-order";
import { inSequence } from "../rules/tour-stops";
import { type TourRequest, tourClient, useTourChange } from "./use-tour-change";
import { type PlanDraftInput, useTourDraftActions } from "./use-tour-draft-actions";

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
  const actions = useTourDraftActions();
  const reorder = useTourChange({
    name: "reorder",
    send: tourClient.reorderTourStops,
    isMade: ({ stops }, { stopIds }: TourRequest & { stopIds: string[] }) =>
      inSequence(stops).every(({ stopId }, place) => stopId === stopIds[place]),
  });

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
        tour = await reorder.mutateAsync({ id: tour.id, etag: tour.etag, stopIds: wanted.map(({ stopId }) => stopId) });
      }
      const isPlannable = plan !== undefined && tour.stops.length > 0;
      if (isPlannable) tour = await actions.planDraft({ tour, ...plan });
      return { kind: "saved", tour, wasPlanned: isPlannable };
    } catch (error) {
      return { kind: "failed", tour, error };
    }
  }
  // Each step finds out by itself whether it has arrived; all of them are one press.
  const { mutateAsync, isPending } = useChange({ send: save, ifUnanswered: "again" });
  return { save: mutateAsync, isSaving: isPending };
}
