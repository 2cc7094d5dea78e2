/*
 * Turns a refusal by the platform into a short kind that screens can branch on. The table of kinds
 * also supplies the list of reasons to look for, so a new entry there is enough to have it
 * recognised.
 */
import { refusedFor } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

/**
 * The satisfies clause checks the keys against the known refusal reasons and keeps the literal
 * values, from which TourErrorKind is built.
 */
const kinds = {
  TOUR_STOP_OUT_OF_SEQUENCE: "stop_out_of_sequence",
  TOUR_ACKNOWLEDGEMENT_REQUIRED: "acknowledgement_required",
  TOUR_NOT_ACTIVE: "tour_not_active",
  ORDER_NOT_IN_PROGRESS: "order_not_in_progress",
  STOP_DECISION_PENDING: "decision_pending",
  STOP_ATTEMPT_REASON_INVALID: "reason_invalid",
  STOP_ATTEMPT_PHOTO_REQUIRED: "photo_required",
  STOP_ATTEMPT_NOTE_REQUIRED: "note_required",
  STOP_ATTEMPT_REQUIRES_TOUR: "requires_tour",
  FAILED_STOP_NOT_FOUND: "failed_stop_not_found",
  STOP_RESOLUTION_NOT_ALLOWED: "resolution_not_allowed",
} as const satisfies Partial<Record<RefusalReason, string>>;

/** Why the platform refused something at a stop of a tour. */
export type TourErrorKind = (typeof kinds)[keyof typeof kinds];

const reasons = Object.keys(kinds) as (keyof typeof kinds)[];

export type TourError = {
  kind: TourErrorKind;
  /** The stop that comes first. */
  expected?: { stopId: string; orderId: string; waypointId: string; sequence: number };
};

export function tourErrorFromRpc(error: unknown): TourError | undefined {
  // Errors without one of these reasons yield undefined, so callers have to handle them otherwise.
  const refusal = refusedFor(error, ...reasons);
  if (!refusal) return undefined;
  const kind = kinds[refusal.reason as keyof typeof kinds];
  if (kind !== "stop_out_of_sequence") return { kind };
  const {
    expected_stop_id: stopId = "",
    expected_order_id: orderId = "",
    expected_waypoint_id: waypointId = "",
    expected_sequence: sequence,
  } = refusal.metadata;
  // Metadata holds text: "3" becomes 3, while a missing or unreadable number becomes 0.
  return { kind, expected: { stopId, orderId, waypointId, sequence: Number(sequence) || 0 } };
}
