/*
 * Keeps the proof of delivery of an order: which stops need proof, whether it is there, and the
 * links through which others may hand it in. startProof builds the record from the fleet's policy,
 * the route and what was held before, and findCheckpoint and assertProven work on the checkpoints
 * it made. Links are stored separately under the order's id, so createProofInvite, revokeLinks and
 * reopenLinks do not touch the record. Checkpoints are matched to stops by waypoint id, which lets
 * proof survive when the record is built again.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import {
  AssignmentKind,
  type CreateProofOfDeliveryUploadInviteRequest,
  type ExternalAssignee,
  type Order,
  type OrderWaypoint,
  ProofOfDeliveryCheckpointKind,
  type ProofOfDeliveryCheckpointRecord,
  ProofOfDeliveryCheckpointStatus,
  ProofOfDeliveryDeliveryMethod,
  type ProofOfDeliveryRecord,
  ProofOfDeliveryRecordSchema,
  type ProofOfDeliveryUploadInvite,
  ProofOfDeliveryUploadInviteSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { type ProofOfDeliveryPolicy, ProofOfDeliveryPolicySchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { referenceOf } from "../documents/order-paper";
import { notFound, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { isLoadingStop } from "./order-route";

const INVITE_HOURS = 72;

/** Photo and signature at both ends, while a fleet has set nothing else. */
const usualPolicy = () =>
  create(ProofOfDeliveryPolicySchema, {
    pickupMinPhotoCount: 1,
    pickupSignatureRequired: true,
    dropoffMinPhotoCount: 1,
    dropoffSignatureRequired: true,
  });

/** What has to be proven at a stop, if anything. */
export function isProofRequired(policy: ProofOfDeliveryPolicy, kind: ProofOfDeliveryCheckpointKind): boolean {
  // This switch outweighs the single rules: a disabled policy with a photo minimum of 2 still
  // requires nothing.
  if (policy.disabled) return false;
  if (kind === ProofOfDeliveryCheckpointKind.PICKUP) {
    return (
      policy.pickupMinPhotoCount > 0 ||
      policy.pickupBarcodeRequired ||
      policy.pickupCargoDescriptionRequired ||
      policy.pickupSignatureRequired ||
      policy.pickupSenderNameRequired
    );
  }
  return (
    policy.dropoffMinPhotoCount > 0 ||
    policy.dropoffRecipientNameRequired ||
    policy.dropoffSignatureRequired ||
    policy.dropoffBarcodeRequired ||
    policy.dropoffAgeVerificationRequired ||
    policy.dropoffSignedDeliveryNoteRequired
  );
}

/** Opens the proof of an order: one checkpoint for each stop, under the fleet's rules or those of the order. */
export function startProof({ store }: Backend, order: Order, override?: ProofOfDeliveryPolicy): ProofOfDeliveryRecord {
  const fleet = store.fleetSettings.get(order.organizationId)?.proofOfDeliveryPolicy;
  // The first policy found applies as a whole; its fields are not mixed with those of the next.
  const policy = override ?? fleet ?? usualPolicy();
  // Read before the new record is put under the same key, since proof already handed in is carried
  // over from it.
  const held = store.proofs.get(order.id);
  // A stop is only finished once it is proven, unless somebody from outside the platform says so.
  const isProvenLater = order.assignment?.kind === AssignmentKind.EXTERNAL_DRIVER;
  const stops = isProvenLater ? [] : (store.routeProgress.get(order.id)?.waypoints ?? []);
  const record = create(ProofOfDeliveryRecordSchema, {
    orderId: order.id,
    policy,
    checkpoints: order.routeWaypoints.map((waypoint) => {
      const kind = checkpointKind(order, waypoint);
      const former = held?.checkpoints.find(({ waypointId }) => waypointId === waypoint.waypointId);
      // Proof handed in earlier keeps its time. Otherwise the time at which the stop was completed
      // counts as the submission, so a record opened late does not show finished stops as missing.
      const submittedAt = former?.submittedAt ?? stops[waypoint.index]?.completedAt;
      const { COMPLETE, MISSING, NOT_REQUIRED } = ProofOfDeliveryCheckpointStatus;
      const openStatus = submittedAt ? COMPLETE : MISSING;
      // The order of the fields matters. The contact's name stands before the former checkpoint's
      // fields and gives way to them, while kind, index, id, time and status come after and are
      // worked out anew. A waived checkpoint keeps its status; for the others the policy decides
      // first, so a stop that needs no proof is NOT_REQUIRED even when it has a submission time.
      return {
        recipientName: !submittedAt
          ? ""
          : order.waypointDetails.find(({ waypointIndex }) => waypointIndex === waypoint.index)?.contact?.name,
        ...(former && fieldsOf(former)),
        kind,
        waypointIndex: waypoint.index,
        waypointId: waypoint.waypointId,
        submittedAt,
        status: former?.waiver ? former.status : isProofRequired(policy, kind) ? openStatus : NOT_REQUIRED,
      };
    }),
  });
  // Changes the order that was passed in. Submission times already in the summary are kept, and
  // the type name is given because there may be no summary to spread.
  order.proofOfDelivery = {
    ...order.proofOfDelivery,
    $typeName: "orders.v1.ProofOfDeliverySummary",
    policy,
  };
  return store.proofs.put(order.id, record, order.id);
}

export const checkpointKind = (order: Order, waypoint: OrderWaypoint) =>
  isLoadingStop(order, waypoint) ? ProofOfDeliveryCheckpointKind.PICKUP : ProofOfDeliveryCheckpointKind.DROPOFF;

/** The checkpoint that a request means: by stop, or the first of its kind. */
export function findCheckpoint(
  record: ProofOfDeliveryRecord,
  wanted: { waypointId: string; waypointIndex: number; checkpoint: ProofOfDeliveryCheckpointKind },
): ProofOfDeliveryCheckpointRecord {
  // Three attempts, from exact to loose: the stop's id, where an empty one never matches; index
  // and kind together; then the last checkpoint of the kind. With a pickup at 0 and drop-offs at 1
  // and 2, a request for a drop-off at index 0 and without an id gets stop 2.
  const { checkpoints } = record;
  const found =
    checkpoints.find(({ waypointId }) => waypointId && waypointId === wanted.waypointId) ??
    checkpoints.find((entry) => entry.waypointIndex === wanted.waypointIndex && entry.kind === wanted.checkpoint) ??
    checkpoints.findLast(({ kind }) => kind === wanted.checkpoint);
  if (!found) throw notFound("stop");
  return found;
}

/** A driver finishes a stop once its proof is there, or somebody let it pass without. */
export function assertProven({ store }: Backend, order: Order, waypoint: OrderWaypoint): void {
  const checkpoint = store.proofs
    .get(order.id)
    ?.checkpoints.find(({ waypointId }) => waypointId === waypoint.waypointId);
  // Only MISSING holds the driver back. An order without a record, or a stop without a checkpoint,
  // passes.
  if (checkpoint?.status === ProofOfDeliveryCheckpointStatus.MISSING) {
    const message = "the proof for this stop is missing";
    throw refusal(Code.FailedPrecondition, "PROOF_OF_DELIVERY_WAIVER_REQUIRED", message);
  }
}

/** A link with which somebody without an account hands in proof, or drives the order. */
export function createProofInvite(
  { store, clock, origin, deliver }: Backend,
  caller: Caller,
  order: Order,
  request: Omit<CreateProofOfDeliveryUploadInviteRequest, "$typeName">,
): ProofOfDeliveryUploadInvite {
  const inviteToken = randomUUID();
  const now = clock.now();
  // requestId and the number of hours are no part of the invite and are taken out before the rest
  // is spread into it.
  const { requestId: _, expiresInHours, ...wanted } = request;
  const url = `${origin}/${request.locale || "de"}/order-pod/upload?token=${inviteToken}`;
  // The request's fields come first, so the ids, token, address and times set below win over them.
  // Zero hours means the default of 72; 24 hours adds 86,400,000 milliseconds.
  const invite = create(ProofOfDeliveryUploadInviteSchema, {
    ...wanted,
    id: randomUUID(),
    inviteToken,
    orderId: order.id,
    url,
    expiresAt: timestampFromDate(new Date(now.getTime() + (expiresInHours || INVITE_HOURS) * 3_600_000)),
    createdByUserId: caller.userId,
    createdAt: timestampFromDate(now),
  });
  const subject = `Auftrag ${order.internalReference || `#${referenceOf(order)}`}`;
  const goesBy = (...ways: ProofOfDeliveryDeliveryMethod[]) =>
    ways.some((way) => request.deliveryMethods.includes(way));
  const { EMAIL, SMS, WHATSAPP } = ProofOfDeliveryDeliveryMethod;
  const { recipientEmail, recipientPhone } = request;
  if (recipientEmail && goesBy(EMAIL)) deliver({ to: recipientEmail, kind: "email", subject, text: url });
  // SMS and WhatsApp share one delivery, so asking for both sends a single message. Without a
  // phone number nothing goes out here, yet the invite is still stored.
  if (recipientPhone && goesBy(SMS, WHATSAPP)) deliver({ to: recipientPhone, kind: "phone", subject, text: url });
  return store.proofInvites.put(invite.id, invite, order.id);
}

/** Ends the links of an order, or those that went to one driver without an account. */
export function revokeLinks({ store }: Backend, order: Order, driver?: ExternalAssignee): void {
  for (const invite of store.proofInvites.list(order.id)) {
    // Without a driver every link of the order ends. With one, links for driving the order end
    // too, whoever received them.
    if (!driver || invite.orderExecution || isSentTo(invite, driver)) invite.revoked = true;
  }
}

/** A driver without an account who gets his order back goes on with the links that he has. */
export function reopenLinks({ store }: Backend, order: Order, driver: ExternalAssignee): void {
  for (const invite of store.proofInvites.list(order.id)) {
    // Narrower than revoking: a link for driving the order that went to somebody else stays
    // revoked.
    if (isSentTo(invite, driver)) invite.revoked = false;
  }
}

/**
 * An empty address or number matches nobody, otherwise two blanks would count as the same person.
 * Email ignores case; phone numbers must be written alike.
 */
const isSentTo = ({ recipientEmail, recipientPhone }: ProofOfDeliveryUploadInvite, driver: ExternalAssignee) =>
  (recipientEmail !== "" && recipientEmail.toLowerCase() === driver.email.toLowerCase()) ||
  (recipientPhone !== "" && recipientPhone === driver.phone);
