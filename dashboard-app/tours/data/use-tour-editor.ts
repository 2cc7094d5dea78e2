import { useQuery } from "@tanstack/react-query";
import { useMemo, useState } from "react";
import { resolveTimeZone } from "#app/runtime";
import { laidOver } from "#app/runtime/records";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourStatus, type TourStop } from "#sdk/gen/orders/v1/tour_pb";
import type { StopMoveCheck } from "../rules/stop-constraint-text";
import { tourPlanGaps } from "../rules/tour-plan-gaps";
import {
  findDriverByMemberId,
  SHIFT_END,
  sameTourResources,
  type TourResources,
  tourPlanningDateKey,
  tourResourcesFromTour,
  tourResourcesGap,
  tourResourcesShiftWindow,
} from "../rules/tour-resources";
import { newerTour } from "../rules/tour-state";
import {
  appendStops,
  dependenciesOfNewOrder,
  moveTourStop,
  rebaseTourStops,
  stopsOfNewOrder,
  tourStopChanges,
  withOrdersAgain,
  withoutOrder,
} from "../rules/tour-stop-order";
import { inSequence, stopOutcomeKey } from "../rules/tour-stops";
import type { TourChoices } from "./use-tour-choices";
import { useTourRevision } from "./use-tour-revision";

export type RefusedMove = { stopId: string; check: StopMoveCheck };

/** A tour while a dispatcher changes it: nothing is sent before he says so. */
export function useTourEditor(opened: Tour, { drivers }: TourChoices) {
  const [tour, setTour] = useState(opened);
  const timeZone = resolveTimeZone(tour.timeZone);
  const [stops, setStops] = useState<TourStop[]>(() => inSequence(opened.stops));
  const [resources, setResources] = useState<TourResources>(() => tourResourcesFromTour(opened, timeZone));
  const [addedOrders, setAddedOrders] = useState<Order[]>([]);
  const [refused, setRefused] = useState<RefusedMove>();
  const [heard, setHeard] = useState(opened);

  // The driver goes on while his tour is edited, and the platform takes changes of its latest state only.
  if (opened !== heard) {
    setHeard(opened);
    if (opened.etag !== tour.etag && newerTour(tour, opened) === opened) rebase(opened);
  }

  const saved = inSequence(tour.stops);
  const savedResources = tourResourcesFromTour(tour, timeZone);
  const changes = tourStopChanges(saved, stops);
  const hasStopChanges = changes.reordered || changes.added.length > 0 || changes.removed.length > 0;
  const hasResourceChanges = !sameTourResources(resources, savedResources);
  const isReleased = tour.status === TourStatus.DISPATCHED || tour.status === TourStatus.IN_PROGRESS;
  const dependencies = [...tour.stopDependencies, ...addedOrders.flatMap(dependenciesOfNewOrder)];

  const driver = findDriverByMemberId(drivers, resources.memberId);
  const shift = tourResourcesShiftWindow(tourPlanningDateKey(tour, timeZone), resources, timeZone);
  // A tour that has all it needs is planned with the next save.
  const isToPlan = hasResourceChanges || (tour.status === TourStatus.DRAFT && tourPlanGaps(tour).length === 0);
  const plan = isToPlan &&
    driver?.userId &&
    shift && {
      assignedMemberId: resources.memberId,
      assignedDriverUserId: driver.userId,
      assignedFleetVehicleId: resources.vehicleId,
      shiftStart: shift.start,
      shiftEnd: shift.end,
    };

  /** Keeps what is edited on top of the tour as it now stands. */
  function rebase(next: Tour): void {
    setTour(next);
    setStops(rebaseTourStops(tour.stops, stops, next.stops));
    const [found, now] = [tour, next].map((state) => tourResourcesFromTour(state, timeZone)) as [
      TourResources,
      TourResources,
    ];
    setResources(laidOver(found, resources, now, [SHIFT_END]));
  }

  /** Begins anew from what the platform has saved. */
  function reset(next: Tour): void {
    setTour(next);
    setStops(inSequence(next.stops));
    setResources(tourResourcesFromTour(next, timeZone));
    setAddedOrders([]);
    setRefused(undefined);
  }

  function missing(): ReturnType<typeof tourResourcesGap> | "stops" | "order" {
    if (isReleased && stops.length === 0) return "order";
    if (!hasResourceChanges) return undefined;
    return tourResourcesGap(driver, shift) ?? (stops.length === 0 ? "stops" : undefined);
  }

  return {
    tour,
    rebase,
    reset,
    timeZone,
    stops,
    resources,
    setResources,
    addedOrders,
    changes,
    hasStopChanges,
    hasResourceChanges,
    hasChanges: hasStopChanges || hasResourceChanges,
    isReleased,
    driver,
    shift,
    plan: plan || undefined,
    /** What the changes cannot be saved without. */
    missing: missing(),
    refused,
    move(stopId: string, targetId: string): void {
      if (stopId === targetId) return;
      const result = moveTourStop(stops, stopId, targetId, dependencies);
      setStops(result.stops);
      setRefused(result.check.valid ? undefined : { stopId, check: result.check });
    },
    /** Orders that were only taken off here come back to their places. */
    addOrders(orders: readonly Order[]): void {
      const added = orders.filter(({ id }) => !changes.removed.includes(id));
      const again = changes.removed.filter((orderId) => orders.some(({ id }) => id === orderId));
      setAddedOrders([...addedOrders, ...added]);
      setStops(appendStops(withOrdersAgain(stops, saved, again), added.flatMap(stopsOfNewOrder)));
    },
    /** Answers the function that puts it back, and leaves what was done since then. */
    removeOrder(orderId: string): () => void {
      const removed = addedOrders.filter(({ id }) => id === orderId);
      // It also knows its place among orders that were taken off before it, and may be back first.
      const before = withOrdersAgain(stops, saved, changes.removed);
      setAddedOrders(addedOrders.filter(({ id }) => id !== orderId));
      setStops(withoutOrder(stops, orderId));
      setRefused(undefined);
      return () => {
        setAddedOrders((now) => (now.some(({ id }) => id === orderId) ? now : [...now, ...removed]));
        setStops((now) => withOrdersAgain(now, before, [orderId]));
      };
    },
  };
}

export type TourEditorState = ReturnType<typeof useTourEditor>;

/** What the edited order of stops means for the route; the answer can be applied as it is. */
export function useTourEditorPreview({ tour, stops, hasStopChanges }: TourEditorState) {
  const { preview } = useTourRevision();
  const key = useMemo(() => stops.map(stopOutcomeKey), [stops]);
  const query = useQuery({
    queryKey: ["tour-revision-preview", tour.id, tour.etag, key],
    queryFn: () => preview(tour, stops),
    enabled: hasStopChanges && stops.length > 0,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    meta: { silent: true },
  });
  return {
    preview: hasStopChanges ? query.data : undefined,
    isPreviewing: query.isFetching,
    /** The platform did not say what the change means; it takes none that it has not looked at. */
    hasFailed: hasStopChanges && query.isError,
    retry: () => query.refetch(),
  };
}
