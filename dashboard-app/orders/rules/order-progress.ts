/*
 * Turns an order's status and its tracking stage into a tone and a bar of four segments.
 * orderTrackingProgress lets a finished status overrule the stage and takes the rest from the
 * stageProgress table. progressSegments then spreads the count and the active index over the four
 * places. The tables are built once on loading, with the same segmentsReached that callers use for
 * bars of their own.
 */
import {
  type EnumToken,
  type OrderStatusKey,
  orderStatusKey,
  type TrackingStageKey,
  trackingStageKey,
} from "./order-status";

/** The colour in which a state shows everywhere: lists, drawers, maps. */
export type LifecycleTone = "finding_driver" | "driver_assigned" | "at_pickup" | "en_route" | "delivered" | "cancelled";

/** The bar of four segments: how many are reached, and which one is under way. */
export type OrderProgress = {
  /**
   * Includes the segment under way: the stage en_route has a count of 3 and an active index of 2.
   */
  segmentCount: number;
  activeSegmentIndex: number | null;
  /**
   * progressSegments does not look at this, so whoever draws the bar has to tell a paused segment
   * from a moving one.
   */
  activeSegmentPaused: boolean;
};

export type TrackingProgress = OrderProgress & { trackingStage: TrackingStageKey; tone: LifecycleTone };

/** For drawings that know no classes, such as maps. */
export const LIFECYCLE_TONE_COLORS = {
  finding_driver: toneColors("#FEF3C7", "#FDE68A", "#B45309", "#FFFBEB", "#F59E0B"),
  driver_assigned: toneColors("#DBEAFE", "#BFDBFE", "#1D4ED8", "#EFF6FF", "#3B82F6"),
  at_pickup: toneColors("#CFFAFE", "#A5F3FC", "#0E7490", "#ECFEFF", "#06B6D4"),
  en_route: toneColors("#EDE9FE", "#DDD6FE", "#6D28D9", "#F5F3FF", "#8B5CF6"),
  delivered: toneColors("#D1FAE5", "#A7F3D0", "#047857", "#ECFDF5", "#10B981"),
  cancelled: toneColors("#FEE2E2", "#FECACA", "#B91C1C", "#FEF2F2", "#EF4444"),
} as const satisfies Record<LifecycleTone, object>;

/**
 * Has to stay a function declaration: the table above calls it while the module loads, which works
 * only because declarations are hoisted. Badge and surface share their border and text colours.
 */
function toneColors(background: string, border: string, text: string, surface: string, progress: string) {
  return {
    badgeBackground: background,
    badgeBorder: border,
    badgeText: text,
    surfaceBackground: surface,
    surfaceBorder: border,
    surfaceText: text,
    progress,
  };
}

const statusTones: Record<OrderStatusKey, LifecycleTone> = {
  pending: "finding_driver",
  accepted: "driver_assigned",
  in_transit: "en_route",
  completed: "delivered",
  cancelled: "cancelled",
};

export function orderStatusTone(status: EnumToken): { statusKey: OrderStatusKey; tone: LifecycleTone } {
  // A status that cannot be read counts as pending, so there is a tone for any input.
  const statusKey = orderStatusKey(status) ?? "pending";
  return { statusKey, tone: statusTones[statusKey] };
}

export function segmentsReached(
  segmentCount: number,
  activeSegmentIndex: number | null = null,
  paused = false,
): OrderProgress {
  // Without an index nothing is under way, and the counted segments show as complete.
  return { segmentCount, activeSegmentIndex, activeSegmentPaused: paused };
}

/**
 * A waypoint stop keeps the segment of en_route and only pauses it. A cancelled order keeps one
 * complete segment, however far it had come.
 */
const stageProgress: Record<TrackingStageKey, OrderProgress & { tone: LifecycleTone }> = {
  finding_driver: { tone: "finding_driver", ...segmentsReached(1, 0) },
  driver_assigned: { tone: "driver_assigned", ...segmentsReached(1) },
  driver_en_route_to_pickup: { tone: "en_route", ...segmentsReached(2, 1) },
  at_pickup: { tone: "at_pickup", ...segmentsReached(2) },
  en_route: { tone: "en_route", ...segmentsReached(3, 2) },
  at_waypoint: { tone: "en_route", ...segmentsReached(3, 2, true) },
  delivered: { tone: "delivered", ...segmentsReached(4) },
  cancelled: { tone: "cancelled", ...segmentsReached(1) },
};

export type TrackedStatus = { status: EnumToken; trackingStage?: EnumToken };

/** Where the transport stands, or nothing while nobody reports it. An order that has ended needs no report. */
export function orderTrackingProgress({ status, trackingStage }: TrackedStatus): TrackingProgress | undefined {
  const { statusKey } = orderStatusTone(status);
  // The status is checked before the stage, so a completed order whose tracking still says
  // finding_driver shows a full bar.
  if (statusKey === "completed") return { trackingStage: "delivered", ...stageProgress.delivered };
  if (statusKey === "cancelled") return { trackingStage: "cancelled", ...stageProgress.cancelled };
  const stage = trackingStageKey(trackingStage);
  if (!stage) return undefined;
  // The order is taken, but the tracking has not heard of it yet.
  if (statusKey === "accepted" && stage === "finding_driver") {
    // Keeps the stage, and with it the texts, but takes the tone of an assigned driver and a first
    // segment that is complete instead of active.
    return { trackingStage: stage, tone: "driver_assigned", ...segmentsReached(1) };
  }
  return { trackingStage: stage, ...stageProgress[stage] };
}

export type ProgressSegment = "complete" | "active" | "pending";

/** What each of the four segments shows. */
export function progressSegments({ segmentCount, activeSegmentIndex }: OrderProgress): ProgressSegment[] {
  // The active index, where there is one, marks the end of the complete part; otherwise the count
  // does. An index of 2 gives complete, complete, active, pending. A count of 2 without an index
  // gives two complete and two pending.
  return [0, 1, 2, 3].map((index) => {
    if (index === activeSegmentIndex) return "active";
    return index < (activeSegmentIndex ?? segmentCount) ? "complete" : "pending";
  });
}
