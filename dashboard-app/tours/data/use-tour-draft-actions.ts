import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { toProtoDate, orderTransport as transport } from "#app/runtime";
import { type Tour, TourService, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { rethrowTourAddStateChanged } from "../rules/tour-scheduler-error";
import { useRequestIds } from "./request-ids";
import { refreshTourPlanning } from "./tour-queries";

const tours = createClient(TourService, transport);

export function requireTour({ tour }: { tour?: Tour | undefined }): Tour {
  if (!tour) throw new Error("TourService response did not include a tour");
  return tour;
}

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

/** One write; every screen shows its result before the caller goes on. */
function useTourWrite<Input>(write: (input: Input) => Promise<{ tour?: Tour | undefined }>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: async (input: Input) => {
      const tour = requireTour(await write(input));
      await refreshTourPlanning(queryClient);
      return tour;
    },
    meta: { silent: true },
  });
}

/**
 * The road of a tour from an empty draft to its driver. Each step answers the tour as it then is; the next step takes that
 * one, since it holds the current etag.
 */
export function useTourDraftActions() {
  const queryClient = useQueryClient();
  const ids = useRequestIds();

  const create = useTourWrite(({ planningDate, timeZone, label = "", notes = "" }: CreateDraftInput) => {
    const request = { planningDate: toProtoDate(planningDate), timeZone, label: label.trim(), notes: notes.trim() };
    return ids.send("create", request, tours.createTour);
  });
  const add = useTourWrite(async ({ tour: { id, etag }, orderIds }: AddOrdersInput) => {
    if (orderIds.length === 0) throw new Error("Select at least one order");
    try {
      return await ids.send("add-stops", { id, etag, orderIds: [...orderIds] }, tours.addTourStops);
    } catch (error) {
      return rethrowTourAddStateChanged(error, () => refreshTourPlanning(queryClient));
    }
  });
  const remove = useTourWrite(async ({ tour, orderId }: { tour: Tour; orderId: string }) => {
    const stopIds = tour.stops.filter((stop) => stop.orderId === orderId).map(({ stopId }) => stopId);
    if (stopIds.length === 0) throw new Error("Order is not part of this Tour");
    return ids.send("remove-order", { id: tour.id, etag: tour.etag, stopIds }, tours.removeTourStops);
  });
  const plan = useTourWrite(async ({ tour: { id, etag }, shiftStart, shiftEnd, ...assignment }: PlanDraftInput) => {
    if (shiftEnd <= shiftStart) throw new Error("Shift end must be after shift start");
    const shiftWindow = { start: timestampFromDate(shiftStart), end: timestampFromDate(shiftEnd) };
    return ids.send("plan", { id, etag, ...assignment, shiftWindow }, tours.planTour);
  });
  const release = useTourWrite(({ id, etag }: Tour) =>
    ids.send("release", { id, etag, status: TourStatus.DISPATCHED }, tours.setTourStatus),
  );
  const cancel = useTourWrite(async ({ tour: { id, etag }, reason }: { tour: Tour; reason: string }) => {
    const trimmed = reason.trim();
    if (!trimmed) throw new Error("Cancellation reason is required");
    return ids.send("cancel", { id, etag, reason: trimmed }, tours.cancelTour);
  });

  return {
    createDraft: create.mutateAsync,
    addSelectedOrders: add.mutateAsync,
    removeOrder: (tour: Tour, orderId: string) => remove.mutateAsync({ tour, orderId }),
    planDraft: plan.mutateAsync,
    releaseTour: release.mutateAsync,
    cancelTourPlan: (tour: Tour, reason: string) => cancel.mutateAsync({ tour, reason }),
    isCreating: create.isPending,
    isAddingStops: add.isPending,
    isRemovingStops: remove.isPending,
    isPlanning: plan.isPending,
    isReleasing: release.isPending,
    isCancelling: cancel.isPending,
    isPending: [create, add, remove, plan, release, cancel].some(({ isPending }) => isPending),
  };
}
