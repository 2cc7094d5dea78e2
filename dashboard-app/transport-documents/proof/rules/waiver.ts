/*
 * Holds the rules for letting a stop pass without proof: which reasons can be given, which
 * checkpoint states count as settled or waivable, and whether a reason with its note is
 * acceptable. It also maps reasons and actors to text keys, and sorts errors from the platform
 * into cases a screen can act on. Everything here is stateless.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { refusedFor } from "#app/runtime";
import {
  ProofOfDeliveryCheckpointStatus,
  ProofOfDeliveryWaiverActor,
  ProofOfDeliveryWaiverReason,
} from "#sdk/gen/orders/v1/order_pb";

const { HANDOFF_CONFIRMED_BY_PHONE, PAPER_PROOF_AVAILABLE, APP_PROBLEM, CUSTOMER_DECLINED_PROOF, OTHER } =
  ProofOfDeliveryWaiverReason;
const { NOT_REQUIRED, COMPLETE, WAIVED, MISSING, IN_PROGRESS } = ProofOfDeliveryCheckpointStatus;

export const MAX_WAIVER_NOTE_LENGTH = 500;

/** Why a stop may pass without proof, in the order in which it is asked, with the name of the text. */
export const PROOF_OF_DELIVERY_WAIVER_REASONS = [
  { reason: HANDOFF_CONFIRMED_BY_PHONE, slug: "handoffConfirmedByPhone" },
  { reason: PAPER_PROOF_AVAILABLE, slug: "paperProofAvailable" },
  { reason: APP_PROBLEM, slug: "appProblem" },
  { reason: CUSTOMER_DECLINED_PROOF, slug: "customerDeclinedProof" },
  { reason: OTHER, slug: "other" },
] as const;

type WaiverReasonSlug = (typeof PROOF_OF_DELIVERY_WAIVER_REASONS)[number]["slug"];

/** Keys of `orderSheet`. */
export function waiverReasonKey(
  reason: ProofOfDeliveryWaiverReason,
): `proofOfDeliveryWaiver.reason.${WaiverReasonSlug}` | undefined {
  // A reason that is not in the list gives undefined, which isValidWaiverInput also uses to reject
  // it.
  const known = PROOF_OF_DELIVERY_WAIVER_REASONS.find((entry) => entry.reason === reason);
  return known && `proofOfDeliveryWaiver.reason.${known.slug}`;
}

export function waiverActorKey(actor: ProofOfDeliveryWaiverActor) {
  if (actor === ProofOfDeliveryWaiverActor.PLATFORM_ADMIN) return "proofOfDeliveryWaiver.actor.platformAdmin";
  if (actor === ProofOfDeliveryWaiverActor.FLEET_DISPATCH) return "proofOfDeliveryWaiver.actor.fleetDispatch";
  return undefined;
}

/**
 * Settled and waivable share no status, and a status named in neither list is false for both.
 */
export const isSettledCheckpointStatus = (status: ProofOfDeliveryCheckpointStatus): boolean =>
  [NOT_REQUIRED, COMPLETE, WAIVED].includes(status);

export const isWaivableCheckpointStatus = (status: ProofOfDeliveryCheckpointStatus): boolean =>
  [MISSING, IN_PROGRESS].includes(status);

/** Whoever gives another reason says which. */
export function isValidWaiverInput(reason: ProofOfDeliveryWaiverReason, note: string): boolean {
  // Only the trimmed length counts: a note of three spaces has length 0 and fails for OTHER, but
  // passes for the other listed reasons. 500 characters pass, 501 do not.
  const { length } = note.trim();
  return waiverReasonKey(reason) !== undefined && length <= MAX_WAIVER_NOTE_LENGTH && (reason !== OTHER || length > 0);
}

export type WaiverFailure = "not_waivable" | "failed";

/**
 * ConnectError.from wraps whatever was thrown, so a plain Error gets a code other than
 * FailedPrecondition and ends up as "failed".
 */
export const classifyWaiverFailure = (error: unknown): WaiverFailure =>
  ConnectError.from(error).code === Code.FailedPrecondition ? "not_waivable" : "failed";

/** The platform wants the missing proof waived before it goes on. */
export const isWaiverRequiredError = (error: unknown): boolean =>
  Boolean(refusedFor(error, "PROOF_OF_DELIVERY_WAIVER_REQUIRED"));
