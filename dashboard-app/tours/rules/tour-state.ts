/*
 * Derives from a tour the one state that the fleet talks about, and from that state its words,
 * colours and progress segments. tourState decides, the stages table translates, and
 * tourPresentation puts both together for display. Acknowledgement rests on two revisions: the
 * released one and the one the driver has taken over. The file also picks the newer of two copies
 * of a tour, by revision first and by update time second.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import {
  formatTourLabel,
  internalOrderStatusPresentation,
  LIFECYCLE_TONE_COLORS,
  type LifecycleTone,
  type OrderLifecyclePhase,
} from "#app/orders";
import { type Tour, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { tourColor } from "./tour-color";
import { decisionNeededStops } from "./tour-decisions";

/** Where a tour stands, as everybody in the fleet says it. */
export type TourState =
  | {
      /**
       * None of these needs more than its name; the kinds below carry a time or counts.
       */
      kind: "draft" | "planned" | "sent_unacknowledged" | "change_unacknowledged" | "completed" | "cancelled";
    }
  | { kind: "acknowledged"; at?: Date }
  | { kind: "in_progress"; done: number; total: number }
  | { kind: "decision_needed"; count: number };

/** How a state shows: it speaks the words and colours of a fleet's own orders. */
export type TourStage = {
  internalKey: OrderLifecyclePhase;
  tone: LifecycleTone;
  /**
   * Null when no segment is under way, as for completed and cancelled tours.
   */
  activeSegmentIndex: number | null;
  completedSegments: number;
  paused: boolean;
};

const isOut = ({ status }: Pick<Tour, "status">) =>
  status === TourStatus.DISPATCHED || status === TourStatus.IN_PROGRESS;

/**
 * The order of the checks is the rule: ended and planned tours come first, then failed stops, then
 * acknowledgement, then progress. A tour with a failed stop to decide on thus shows that even if a
 * change is still unacknowledged.
 */
export function tourState(tour: Tour): TourState {
  if (tour.status === TourStatus.COMPLETED) return { kind: "completed" };
  if (tour.status === TourStatus.CANCELLED) return { kind: "cancelled" };
  if (tour.status === TourStatus.PLANNED) return { kind: "planned" };
  // Any status not handled so far, an unspecified one included, counts as a draft.
  if (!isOut(tour)) return { kind: "draft" };

  const decisions = decisionNeededStops(tour);
  if (decisions.length > 0) return { kind: "decision_needed", count: decisions.length };
  // Released 3 and acknowledged 2 means a change to take over; released 1 and acknowledged 0 means
  // that the driver has not taken over the tour at all.
  if (tour.acknowledgedRevision < tour.releasedRevision) {
    return { kind: tour.acknowledgedRevision > 0n ? "change_unacknowledged" : "sent_unacknowledged" };
  }
  // An arrival or a completed stop shows that driving has begun, even while the status still says
  // dispatched.
  const isBegun = tour.stops.some(({ status }) => [TourStopStatus.ARRIVED, TourStopStatus.COMPLETED].includes(status));
  if (tour.status === TourStatus.IN_PROGRESS || isBegun) return { kind: "in_progress", ...tourProgressCounts(tour) };
  const at = tour.acknowledgedAt;
  // Seconds are a bigint, and zero counts as no time. Fractions of a second are dropped.
  return at?.seconds ? { kind: "acknowledged", at: new Date(Number(at.seconds) * 1000) } : { kind: "acknowledged" };
}

const stageOf = (
  internalKey: OrderLifecyclePhase,
  tone: LifecycleTone,
  activeSegmentIndex: number | null,
  completedSegments: number,
  paused = false,
): TourStage => ({ internalKey, tone, activeSegmentIndex, completedSegments, paused });

/**
 * The Record type demands a stage for each kind, so a new state does not compile without one. A
 * change waiting for acknowledgement keeps the progress of an acknowledged tour but is paused,
 * whereas a newly sent tour stays at the first segment.
 */
const stages: Record<TourState["kind"], TourStage> = {
  draft: stageOf("needsAssignment", "finding_driver", 0, 0),
  planned: stageOf("needsAssignment", "finding_driver", 0, 0),
  sent_unacknowledged: stageOf("assignedUnacknowledged", "driver_assigned", 0, 0, true),
  change_unacknowledged: stageOf("assignedUnacknowledged", "driver_assigned", 1, 1, true),
  acknowledged: stageOf("assigned", "driver_assigned", 1, 1),
  in_progress: stageOf("inTransit", "en_route", 2, 2),
  decision_needed: stageOf("exception", "finding_driver", 2, 2, true),
  completed: stageOf("completed", "delivered", null, 4),
  cancelled: stageOf("cancelled", "cancelled", null, 0),
};

export const tourStatusPresentation = ({ kind }: TourState): TourStage => stages[kind];

/** Texts, colours and progress of a tour. */
export function tourPresentation(tour: Tour) {
  const state = tourState(tour);
  const stage = tourStatusPresentation(state);
  return {
    ...internalOrderStatusPresentation(stage.internalKey),
    state,
    stage,
    progressColor: LIFECYCLE_TONE_COLORS[stage.tone].progress,
  };
}

/** Whether the driver has a new tour, or a change of his tour, to take over. */
export function tourTakeoverKind(tour: Tour): "new" | "changed" | undefined {
  // Unlike tourState, this ignores failed stops, so a takeover is still reported while a decision
  // is pending. Nothing is to be taken over before a first release.
  const { releasedRevision: released, acknowledgedRevision: acknowledged } = tour;
  if (!isOut(tour) || released <= 0n || acknowledged >= released) return undefined;
  return acknowledged > 0n ? "changed" : "new";
}

export function tourProgressCounts({ progress, stops }: Pick<Tour, "progress" | "stops">): {
  done: number;
  total: number;
} {
  // The tour's own progress wins over counting. Skipped stops leave the total: 5 with 1 skipped
  // gives 4, and never less than 0.
  if (progress) return { done: progress.completed, total: Math.max(0, progress.total - progress.skipped) };
  const served = stops.filter(({ status }) => status !== TourStopStatus.SKIPPED);
  // Of four stops with one skipped and two completed, this gives 2 of 3.
  return { done: served.filter(({ status }) => status === TourStopStatus.COMPLETED).length, total: served.length };
}

/** A tour beside its colour on the map. */
export const tourLegendEntry = (tour: Tour): { label: string; color: string } => ({
  label: formatTourLabel(tour),
  color: tourColor(tour.id),
});

/**
 * A copy without an update time counts as the oldest.
 */
const updatedMs = ({ updatedAt }: Tour) => (updatedAt ? timestampMs(updatedAt) : 0);

/** The newer of two copies of one tour, whichever way they came. */
export function newerTour(a: Tour | undefined, b: Tour | undefined): Tour | undefined {
  if (!a) return b;
  // Copies of different tours are not compared; the first one stays, so callers should pass the
  // tour they hold as a.
  if (!b || a.id !== b.id) return a;
  // With equal revisions the later update wins, and on a tie b does.
  if (a.revision === b.revision) return updatedMs(a) > updatedMs(b) ? a : b;
  // A higher revision wins even if its update time is earlier.
  return a.revision > b.revision ? a : b;
}
