/*
 * Reads an order, its route progress and its proof of delivery into one snapshot, and builds on it
 * the adapter through which a driver uploads the proof for one stop. The adapter's load takes a
 * new snapshot, settles which checkpoint the stop is, and refuses if the order has moved on to
 * another stop. Its upload then uses the checkpoint that load found, while isProven asks the
 * server afresh.
 */
import { createClient } from "@connectrpc/connect";
import { podCheckpointOfWaypoint } from "#app/order-creation";
import { orderTransport, platformDate } from "#app/runtime";
import {
  checkpointName,
  isSettledCheckpointStatus,
  type PodUploadAdapter,
  toCheckpointKind,
  uploadProofOfDelivery,
} from "#app/transport-documents/proof";
import { OrderDocumentAttachmentKind, OrderService, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import {
  type DriverExecutionSnapshot,
  hasOwnRouteRevisions,
  isRouteAcknowledgmentRequired,
  isSameWaypoint,
  stopsBeforeRouteChange,
  type WaypointReference,
  waypointKey,
} from "../rules/driver-execution";
import { buildDriverProofContext } from "../rules/proof-context";

/**
 * Both route facts in the snapshot are judged from at most this many revisions.
 */
const REVISION_COUNT = 20;

const orders = createClient(OrderService, orderTransport);

/** Reads all that a driver needs to go on with his order. */
export async function loadDriverExecutionSnapshot(
  orderId: string,
  signal?: AbortSignal,
): Promise<DriverExecutionSnapshot> {
  // The three calls run side by side; if one fails, the whole snapshot fails.
  const [{ order }, { routeProgress: progress }, { proofOfDelivery: proof }] = await Promise.all([
    orders.getOrder({ id: orderId }, { signal }),
    orders.getOrderStatus({ id: orderId }, { signal }),
    orders.getOrderProofOfDelivery({ orderId }, { signal }),
  ]);
  // Progress may be missing, and the snapshot passes that on. Order and proof may not.
  if (!order || !proof) throw new Error("Missing driver execution snapshot");
  // Has to wait for the order, which tells whether there are revisions to ask for. Without them
  // both rules below get an empty list.
  const { revisions } = hasOwnRouteRevisions(order)
    ? await orders.listOrderRouteRevisions({ orderId, limit: REVISION_COUNT }, { signal })
    : { revisions: [] };
  return {
    order,
    progress,
    proof,
    routeAcknowledgmentRequired: isRouteAcknowledgmentRequired(revisions),
    stopsBeforeChange: stopsBeforeRouteChange(revisions),
  };
}

/** Lets a signed-in driver hand in the proof of his stop on the page that links open for others. */
export function createDriverPodUploadAdapter(orderId: string, target: WaypointReference): PodUploadAdapter {
  const { index: waypointIndex, waypointId } = target;
  // A first value from the kind of the waypoint alone. Load replaces it once the order is known,
  // and upload reads whatever it holds at that time.
  let checkpoint = toCheckpointKind(target.kind === WaypointKind.PICKUP ? "pickup" : "dropoff");

  return {
    key: [orderId, waypointKey(target)],
    async load() {
      const snapshot = await loadDriverExecutionSnapshot(orderId);
      const { order, proof, progress } = snapshot;
      const waypoint = order.routeWaypoints.find((entry) => entry.index === waypointIndex);
      if (waypoint) checkpoint = podCheckpointOfWaypoint(order, waypoint);
      const name = checkpointName(checkpoint);
      // Delivery notes are fetched only where the policy asks for a signed one at a dropoff;
      // elsewhere the list stays empty.
      const needsNotes = name === "dropoff" && proof.policy?.dropoffSignedDeliveryNoteRequired;
      const { attachments } = needsNotes
        ? await orders.listOrderDocumentAttachments({ orderId, kind: OrderDocumentAttachmentKind.DELIVERY_NOTE })
        : { attachments: [] };
      // The page may have been opened for a stop that is no longer the next one. Then no context
      // is built, so that no proof is taken for it.
      if (!proof.policy || !isSameWaypoint(progress?.nextWaypoint, target)) {
        throw new Error("Checkpoint has changed. Refresh the assignment.");
      }
      return buildDriverProofContext(snapshot, target, name, attachments, platformDate());
    },
    upload: (submission) =>
      uploadProofOfDelivery({ ...submission, driverTarget: { orderId, checkpoint, waypointIndex, waypointId } }),
    async isProven() {
      const { proofOfDelivery } = await orders.getOrderProofOfDelivery({ orderId });
      // Index and id must both match, so a waypoint that took over the same index does not count
      // as this one.
      const proven = proofOfDelivery?.checkpoints.find(
        (entry) => entry.waypointIndex === waypointIndex && entry.waypointId === waypointId,
      );
      // A checkpoint that is missing, not submitted or not yet settled counts as not proven.
      return proven?.submittedAt !== undefined && isSettledCheckpointStatus(proven.status);
    },
  };
}
