/*
 * Saves a changed proof record together with the order's summary of it, and uses that to waive the
 * proof of one stop. waiveProof takes the stored record, or opens one through startProof, marks
 * the checkpoint that findCheckpoint picks and passes the result to saveProof. saveProof stores
 * the record first and then reports the happening through changeOrder.
 */
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type Order,
  ProofOfDeliveryCheckpointStatus,
  type ProofOfDeliveryRecord,
  ProofOfDeliveryRecordSchema,
  type ProofOfDeliveryWaiver,
  ProofOfDeliveryWaiverSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { refusal } from "../rpc/refusal";
import { changeOrder, type Happening } from "./order-changes";
import { findCheckpoint, startProof } from "./proof";

export function saveProof(backend: Backend, order: Order, record: ProofOfDeliveryRecord, happening: Happening) {
  backend.store.proofs.put(order.id, record, order.id);
  const { checkpoints } = record;
  changeOrder(backend, order, "", (draft) => {
    if (draft.proofOfDelivery) {
      // The summary knows only the two ends of the route: with three stops, the middle one's time
      // is not copied. Without checkpoints both times become undefined.
      draft.proofOfDelivery.pickupSubmittedAt = checkpoints[0]?.submittedAt;
      draft.proofOfDelivery.dropoffSubmittedAt = checkpoints.at(-1)?.submittedAt;
    }
    return [happening];
  });
  return record;
}

/** Lets the driver go on from a stop although nobody has signed there. */
export function waiveProof(
  backend: Backend,
  order: Order,
  target: Parameters<typeof findCheckpoint>[1],
  waiver: Pick<ProofOfDeliveryWaiver, "actor" | "reason" | "note">,
  by?: Happening["actor"],
): ProofOfDeliveryRecord {
  const { store, clock } = backend;
  // Status and waiver are set on a copy, so the stored record is replaced only through saveProof.
  const record = clone(ProofOfDeliveryRecordSchema, store.proofs.get(order.id) ?? startProof(backend, order));
  const checkpoint = findCheckpoint(record, target);
  const { MISSING, IN_PROGRESS, WAIVED } = ProofOfDeliveryCheckpointStatus;
  // A stop that is complete, needs no proof or is already waived is refused before anything on it
  // changes.
  if (![MISSING, IN_PROGRESS].includes(checkpoint.status)) {
    throw refusal(Code.FailedPrecondition, "PROOF_OF_DELIVERY_NOT_WAIVABLE", "no proof is missing at this stop");
  }
  checkpoint.status = WAIVED;
  checkpoint.waiver = create(ProofOfDeliveryWaiverSchema, { ...waiver, waivedAt: timestampFromDate(clock.now()) });
  const waypoint = order.routeWaypoints[checkpoint.waypointIndex];
  return saveProof(backend, order, record, {
    kind: DispatchEventType.POD_WAIVED,
    actor: by,
    waypoint,
    reason: waiver.note,
  });
}
