/*
 * Changes to a tour that are looked at before they are made, and the search that proposes them.
 * Each preview, whether a dispatcher asks for it or a solved run brings it, goes through
 * filePreview, which measures the old and the new order of stops and keeps the result in
 * store.values with the tour's etag. applyTourRevision reads it back and changes the tour only
 * while that etag still holds. An optimization run is started and then polled; the solving happens
 * inside the first poll that comes late enough, and the solved run carries the id of the preview
 * to apply.
 */
import { randomUUID } from "node:crypto";
import { create, fromJson, type JsonValue, toJson } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import {
  type DispatchService,
  TourOptimizationFailure,
  type TourOptimizationRun,
  TourOptimizationRunSchema,
  TourOptimizationState,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, TimeWindowType } from "#sdk/gen/orders/v1/order_pb";
import {
  type ProposedTourStop,
  type Tour,
  TourChangeOrigin,
  TourRevisionPreviewSchema,
  type TourService,
  type TourStop,
} from "#sdk/gen/orders/v1/tour_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { orderStops } from "../maps/stop-order";
import { plannedTime } from "../orders/planned-time";
import { callerWith } from "../rpc/caller-context";
import { assertCurrent, invalid, notFound } from "../rpc/refusal";
import { changeTour, findTour } from "./tour-changes";
import { findOrderForTour, putOrderOnTour, takeOrderOffTour } from "./tour-planning";
import {
  arrangeStops,
  assertDrivable,
  assertFixedStopsKept,
  isFixed,
  metricsOf,
  stopKey,
  stopsOfOrder,
} from "./tour-stops";

/**
 * The tour and its etag tie a preview to one state of one tour; the origin is kept so that
 * applying it can record where the change came from.
 */
type Preview = { tourId: string; etag: string; origin: TourChangeOrigin; preview: JsonValue };

/**
 * Previews and runs lie in the same store.values, and their prefixes keep them apart.
 */
const previewKey = (id: string) => `tour-preview/${id}`;
const runKey = (id: string) => `tour-optimization/${id}`;

/** Files what a new order of stops would mean, until somebody applies it. */
function filePreview(
  { store }: Backend,
  tour: Tour,
  origin: TourChangeOrigin,
  proposed: readonly (TourStop | ProposedTourStop)[],
) {
  const known = new Map(tour.stops.map((stop) => [stopKey(stop), stop]));
  // A stop that is on the tour already is taken from there, with its status and location; one of
  // an order not yet on it is built from that order. What matches neither yields nothing and so
  // shortens the list.
  const stops = proposed.flatMap((stop) => {
    const order = store.orders.get(stop.orderId);
    return (
      known.get(stopKey(stop)) ?? (order && stopsOfOrder(order).find((own) => stopKey(own) === stopKey(stop))) ?? []
    );
  });
  // Three proposed stops of which one is unknown leave two, and the whole preview is refused
  // rather than filed with a gap.
  if (stops.length !== proposed.length) throw invalid("there is no such stop");
  const preview = create(TourRevisionPreviewSchema, {
    previewId: randomUUID(),
    proposedStops: stops.map(({ orderId, waypoint }) => ({ orderId, waypoint })),
    currentMetrics: metricsOf(tour.stops),
    proposedMetrics: metricsOf(stops),
  });
  const { id: tourId, etag } = tour;
  const held: Preview = { tourId, etag, origin, preview: toJson(TourRevisionPreviewSchema, preview) };
  store.values.set(previewKey(preview.previewId), held);
  return preview;
}

/** Changes that are looked at before they are made. */
export function tourRevisionMethods(backend: Backend): Partial<ServiceImpl<typeof TourService>> {
  const { store } = backend;
  return {
    previewTourRevision: ({ id, etag, source, proposedStops }, context) => {
      const caller = callerWith(context, "fleetControl");
      const tour = findTour(backend, caller, id);
      assertCurrent(etag, tour.etag, "the tour");
      return { preview: filePreview(backend, tour, source, proposedStops) };
    },

    applyTourRevision: ({ id, etag, previewId }, context) => {
      const caller = callerWith(context, "fleetControl");
      // Entries of store.values carry no type of their own, so the cast relies on filePreview
      // being what writes under this key.
      const held = store.values.get(previewKey(previewId)) as Preview | undefined;
      // A preview that doesn't exist and one of another tour get the same answer.
      if (held?.tourId !== id) throw notFound("preview");
      const { proposedStops } = fromJson(TourRevisionPreviewSchema, held.preview);
      const tour = changeTour(backend, caller, { id, etag }, (draft) => {
        // A preview filed at etag 4 can't be applied to a tour that has moved on to 5, even if the
        // caller names 5 as the current etag.
        if (held.etag !== draft.etag) throw new ConnectError("the preview is outdated", Code.FailedPrecondition);
        const wanted = new Set(proposedStops.map(({ orderId }) => orderId));
        // The ids are collected before the loop starts, so taking orders off can change the stops
        // meanwhile.
        for (const orderId of new Set(draft.stops.map((stop) => stop.orderId))) {
          if (!wanted.has(orderId)) takeOrderOffTour(draft, orderId);
        }
        for (const orderId of wanted) {
          if (draft.stops.some((stop) => stop.orderId === orderId)) continue;
          putOrderOnTour(draft, findOrderForTour(backend, caller.organizationId, orderId, id));
        }
        // Looked up only after orders have come and gone, since the stops have to be the draft's
        // own, with all they have recorded so far.
        const stops = proposedStops.flatMap((stop) => draft.stops.find((own) => stopKey(own) === stopKey(stop)) ?? []);
        // A preview that names only one of an order's two stops keeps the order on the tour but
        // ends up one stop short here.
        if (new Set(stops).size !== draft.stops.length) throw invalid("name every stop once");
        assertDrivable(draft, stops);
        // Has to come before arrangeStops, which puts the new list in place of draft.stops;
        // afterwards there would be no old order left to compare with.
        assertFixedStopsKept(draft.stops, stops);
        arrangeStops(draft, stops);
        draft.lastChangeOrigin = held.origin;
      });
      return { tour };
    },
  };
}

/** When a stop is to be served. */
function windowOf(order: Order | undefined, { waypoint }: TourStop) {
  const { start, end } = order ? plannedTime(order, waypoint) : {};
  // One end is enough for a window; a stop without either is left free.
  if (!start && !end) return undefined;
  const isHard = order?.waypointTimeWindows.some(
    (entry) => entry.waypoint?.waypointId === waypoint?.waypointId && entry.windowType === TimeWindowType.HARD,
  );
  return { type: isHard ? "hard" : "soft", start: start?.toISOString(), end: end?.toISOString() } as const;
}

const SOLVING_MS = 1_200;

/** The search for a better order of stops. It takes a moment, as it does for real. */
export function tourOptimizationMethods(backend: Backend): Partial<ServiceImpl<typeof DispatchService>> {
  const { store, clock } = backend;
  const { QUEUED, SOLVING, PREVIEW_READY, CANCELLED, INFEASIBLE, FAILED } = TourOptimizationState;

  // Files the run under its id and restarts its time. Only a queued run is ever measured by that
  // time, so filing a solved or cancelled one again does no harm.
  const keep = (run: TourOptimizationRun) => {
    store.values.set(runKey(run.id), { run: toJson(TourOptimizationRunSchema, run), startedAt: clock.now().getTime() });
    return run;
  };
  function find(caller: Caller, id: string): { run: TourOptimizationRun; startedAt: number } {
    const held = store.values.get(runKey(id)) as { run: JsonValue; startedAt: number } | undefined;
    if (!held) throw notFound("run");
    const run = fromJson(TourOptimizationRunSchema, held.run);
    // Called for its refusal alone: whoever may not find the tour gets no run of it either.
    findTour(backend, caller, run.tourId);
    return { run, startedAt: held.startedAt };
  }

  // Puts the open stops in a better order and files that as a preview. Whatever goes wrong is told
  // in the state of the run that is returned, not thrown.
  function solve(tour: Tour, run: TourOptimizationRun): TourOptimizationRun {
    const open = tour.stops.filter((stop) => !isFixed(stop));
    // The vehicle comes from the last place that is settled, else from the first stop.
    const from = tour.stops.filter(isFixed).at(-1)?.resolvedLocation ?? open[0]?.resolvedLocation;
    // With fewer than two open stops there is nothing to swap.
    if (!from || open.length < 2) {
      return create(TourOptimizationRunSchema, {
        ...run,
        state: FAILED,
        failureCode: TourOptimizationFailure.INVALID_TOUR,
      });
    }
    const pointOf = ({ latitude, longitude }: { latitude: number; longitude: number }) => ({
      lat: latitude,
      lng: longitude,
    });
    const departure = tour.shiftWindow?.start;
    // Stops go in under their stopKey, and the dependencies are spelled the same way, order id and
    // waypoint id with a bar between; if one form changes, the other must too.
    const answer = orderStops(
      {
        pickup: pointOf(from),
        mode: "driving",
        openEnd: true,
        waypoints: open.map((stop) => ({
          id: stopKey(stop),
          ...pointOf(stop.resolvedLocation ?? from),
          timeWindow: windowOf(store.orders.get(stop.orderId), stop),
        })),
        dependencies: tour.stopDependencies.map(({ orderId, beforeWaypointId, afterWaypointId }) => ({
          before: `${orderId}|${beforeWaypointId}`,
          after: `${orderId}|${afterWaypointId}`,
        })),
        plannedDepartureTime: departure && timestampDate(departure).toISOString(),
      },
      clock.now(),
    );
    if (!("waypoint_order" in answer) || !answer.waypoint_order) {
      return create(TourOptimizationRunSchema, {
        ...run,
        state: INFEASIBLE,
        failureCode: TourOptimizationFailure.INFEASIBLE,
      });
    }
    // The answer holds positions in the list of open stops: with x and y open, an order of 1, 0
    // gives y, x.
    const sorted = answer.waypoint_order.flatMap((place) => open[place] ?? []);
    // Fixed stops stay where they are and the sorted ones fill the places between. F, x, G, y with
    // y sorted before x becomes F, y, G, x, which is what assertFixedStopsKept asks for on
    // applying.
    const stops = tour.stops.map((stop) => (isFixed(stop) ? stop : (sorted.shift() ?? stop)));
    const { previewId, proposedStops, currentMetrics, proposedMetrics } = filePreview(
      backend,
      tour,
      TourChangeOrigin.OPTIMIZER,
      stops,
    );
    const result = { previewId, proposedStops, currentMetrics, proposedMetrics };
    return create(TourOptimizationRunSchema, { ...run, ...result, state: PREVIEW_READY });
  }

  return {
    startTourOptimization: ({ tourId }, context) => {
      const tour = findTour(backend, callerWith(context, "fleetControl"), tourId);
      return { run: keep(create(TourOptimizationRunSchema, { id: randomUUID(), tourId: tour.id, state: QUEUED })) };
    },

    getTourOptimization: ({ runId }, context) => {
      const caller = callerWith(context, "fleetControl");
      const { run, startedAt } = find(caller, runId);
      // Solved, failed and cancelled runs are final, so polling again neither solves twice nor
      // files a second preview.
      if (run.state !== QUEUED) return { run };
      if (clock.now().getTime() - startedAt < SOLVING_MS) {
        // This state is only told and never filed. The stored run stays queued, so that a later
        // poll still gets to solve it.
        return { run: create(TourOptimizationRunSchema, { ...run, state: SOLVING }) };
      }
      // The tour is read now and not at the start of the run, so the preview fits the tour as it
      // stands at this poll.
      return { run: keep(solve(findTour(backend, caller, run.tourId), run)) };
    },

    cancelTourOptimization: ({ runId }, context) => {
      const { run } = find(callerWith(context, "fleetControl"), runId);
      run.state = CANCELLED;
      return { run: keep(run) };
    },
  };
}
