/*
 * Turns a dispatcher's steps on a tour into requests: creating a draft, adding and removing
 * orders, planning, releasing and cancelling. Input is checked and trimmed before anything is
 * sent. Each change also carries a test that recognises its effect on a tour, for the case that
 * the answer gets lost. Creating has its own handling, since there is no tour id or etag yet; the
 * other steps share `useTourChange`.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { useQueryClient } from "@tanstack/react-query";
import { toProtoDate } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { type Tour, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { rethrowTourAddStateChanged } from "../rules/tour-scheduler-error";
import { refreshTourPlanning } from "./tour-queries";
import { requireTour, type TourRequest, tourClient, useTourChange } from "./use-tour-change";
import { listAllTours } from "./use-tours";

export type CreateDraftInput = { planningDate: string; timeZone: string; label?: string; notes?: string };
export type AddOrdersInput = { tour: Tour; orderIds: readonly string[] };
export type PlanDraftInput = {
  tour: Tour;
  assignedFleetVehicleId: string;
  assignedMemberId: string;
  assignedDriverUserId: string;
  shiftStart: Date;
  shiftEnd: Date;
};

const draftOf = ({ planningDate, timeZone, label = "", notes = "" }: CreateDraftInput) => ({
  planningDate: toProtoDate(planningDate),
  timeZone,
  label: label.trim(),
  notes: notes.trim(),
});

/**
 * Builds the plan request, and throws before sending when the shift is empty or runs backwards:
 * 08:00 to 08:00 is refused. Only the id and etag of the tour go along, not the tour itself.
 */
function planOf({ tour: { id, etag }, shiftStart, shiftEnd, ...assignment }: PlanDraftInput) {
  if (shiftEnd <= shiftStart) throw new Error("Shift end must be after shift start");
  const shiftWindow = { start: timestampFromDate(shiftStart), end: timestampFromDate(shiftEnd) };
  return { id, etag, ...assignment, shiftWindow };
}

/**
 * The road of a tour from an empty draft to its driver. Each step answers the tour as it then is; the next step takes that
 * one, since it holds the current etag.
 */
export function useTourDraftActions() {
  const queryClient = useQueryClient();
  const refresh = () => refreshTourPlanning(queryClient);

  const create = useChange({
    send: async (draft: ReturnType<typeof draftOf>, attempt) =>
      requireTour(await tourClient.createTour({ ...draft, requestId: `tour-create:${attempt}` })),
    ifUnanswered: {
      // Without an answer there is no id to read the new tour by, so the tours of its planning day
      // are searched instead.
      newIn: async ({ planningDate: day }) => (await listAllTours({ fromDate: day, toDate: day }, {})).tours,
      // A fresh draft has no stops yet. The labels can be compared directly because `draftOf`
      // trimmed the one that was sent.
      isIt: ({ status, stops, label }, sent) =>
        status === TourStatus.DRAFT && stops.length === 0 && label === sent.label,
    },
    onSuccess: refresh,
  });
  const add = useTourChange({
    name: "add-stops",
    send: tourClient.addTourStops,
    // Other stops on the tour do not matter: with orders A and B sent, a tour holding A, B and C
    // counts as made, one holding only A does not.
    isMade: ({ stops }, { orderIds }: TourRequest & { orderIds: string[] }) =>
      orderIds.every((id) => stops.some(({ orderId }) => orderId === id)),
  });
  const remove = useTourChange({
    name: "remove-order",
    send: tourClient.removeTourStops,
    isMade: ({ stops }, { stopIds }: TourRequest & { stopIds: string[] }) =>
      !stops.some(({ stopId }) => stopIds.includes(stopId)),
  });
  const plan = useTourChange({
    name: "plan",
    send: tourClient.planTour,
    // The etag is left out of the comparison, since a planned tour carries a new one.
    isMade: (tour, { etag, ...planned }: ReturnType<typeof planOf>) => shows(tour, planned),
  });
  const release = useTourChange({
    name: "release",
    send: (request: TourRequest) => tourClient.setTourStatus({ ...request, status: TourStatus.DISPATCHED }),
    // A tour under way has been released too, so a driver who set off at once does not make the
    // release look undone.
    isMade: ({ status }) => status === TourStatus.DISPATCHED || status === TourStatus.IN_PROGRESS,
  });
  const cancel = useTourChange({
    name: "cancel",
    send: (request: TourRequest & { reason: string }) => tourClient.cancelTour(request),
    isMade: ({ status }) => status === TourStatus.CANCELLED,
  });

  return {
    createDraft: (input: CreateDraftInput) => create.mutateAsync(draftOf(input)),
    // Being async, it turns an empty selection into a rejected promise instead of a throw at the
    // call.
    addSelectedOrders: async ({ tour: { id, etag }, orderIds }: AddOrdersInput) => {
      if (orderIds.length === 0) throw new Error("Select at least one order");
      const added = add.mutateAsync({ id, etag, orderIds: [...orderIds] });
      return added.catch((error) => rethrowTourAddStateChanged(error, refresh));
    },
    removeOrder: async ({ id, etag, stops }: Tour, orderId: string) => {
      // An order can have several stops, for instance two waypoints; all of them leave the tour in
      // one request.
      const stopIds = stops.filter((stop) => stop.orderId === orderId).map(({ stopId }) => stopId);
      if (stopIds.length === 0) throw new Error("Order is not part of this Tour");
      return remove.mutateAsync({ id, etag, stopIds });
    },
    planDraft: async (input: PlanDraftInput) => plan.mutateAsync(planOf(input)),
    releaseTour: ({ id, etag }: Tour) => release.mutateAsync({ id, etag }),
    cancelTourPlan: async ({ id, etag }: Tour, reason: string) => {
      if (!reason.trim()) throw new Error("Cancellation reason is required");
      return cancel.mutateAsync({ id, etag, reason: reason.trim() });
    },
    isCreating: create.isPending,
    isAddingStops: add.isPending,
    isRemovingStops: remove.isPending,
    isPlanning: plan.isPending,
    isReleasing: release.isPending,
    isCancelling: cancel.isPending,
    isPending: [create, add, remove, plan, release, cancel].some(({ isPending }) => isPending),
  };
}
