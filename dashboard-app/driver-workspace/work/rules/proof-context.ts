/*
 * Builds, from an order and its proof record, the same structure that describes a stop to someone
 * who opens a proof link, so that a signed-in driver's stop can be handled in that form. The
 * waypoints come from the shared driver rules and are renamed to the link's fields, and the goods
 * are summarised separately. Nothing is fetched or stored, and the current time is passed in by
 * the caller.
 */
import { resolveLineQuantityMilli } from "#app/orders/goods";
import { toIsoTimestamp } from "#app/runtime";
import {
  type PodCheckpoint,
  type ProofOfDeliveryUploadLink,
  podOrderStatus,
  podWaypointKind,
} from "#app/transport-documents/proof";
import { podPolicyFromMessage } from "#app/transport-documents/proof-policy";
import type { Order, OrderDocumentAttachment } from "#sdk/gen/orders/v1/order_pb";
import { type DriverExecutionSnapshot, driverWaypoints, type WaypointReference } from "./driver-execution";

/**
 * Seven days of 86_400_000 milliseconds each.
 */
const LIFETIME_MS = 604_800_000;

/** The stop of a signed-in driver in the form in which a link describes one. */
export function buildDriverProofContext(
  { order, proof }: Pick<DriverExecutionSnapshot, "order" | "proof">,
  target: WaypointReference,
  checkpoint: PodCheckpoint,
  deliveryNotes: readonly OrderDocumentAttachment[],
  now: Date,
): ProofOfDeliveryUploadLink {
  // Without a policy the requirements of the stop are unknown, so building stops here instead of
  // returning a context with none.
  if (!proof.policy) throw new Error("Proof policy is unavailable. Refresh the order.");
  const waypoints = driverWaypoints(order).map(({ kind, index, waypointId, address, contact, note }) => ({
    kind: podWaypointKind(kind),
    waypointIndex: index,
    waypointId,
    address,
    contactName: contact?.name ?? "",
    contactPhone: contact?.phone ?? "",
    handoffNote: note,
  }));
  // The target is looked up by index alone and stays undefined if the route has no such index. An
  // order without an internal reference shows the end of its id: "order-a1b2c3" becomes "A1B2C3".
  return {
    ...{ token: "", url: "", recipientName: "", recipientPhone: "", recipientEmail: "", deliveryMethods: [] },
    orderExecution: false,
    expiresAt: new Date(now.getTime() + LIFETIME_MS).toISOString(),
    orderId: order.id,
    checkpoint,
    waypointIndex: target.index,
    waypointId: target.waypointId,
    orderContext: {
      orderReference: order.internalReference || order.id.slice(-6).toUpperCase(),
      status: podOrderStatus(order.status),
      scheduledAt: order.scheduledTime,
      waypoints,
      targetWaypoint: waypoints.find(({ waypointIndex }) => waypointIndex === target.index),
      proofOfDeliveryPolicy: podPolicyFromMessage(proof.policy),
      deliveryNoteAttachments: deliveryNotes.map(({ id, fileName, downloadUrl, downloadUrlExpiresAt }) => ({
        id,
        fileName,
        downloadUrl,
        downloadUrlExpiresAt: toIsoTimestamp(downloadUrlExpiresAt) ?? "",
      })),
      shipment: shipmentOf(order),
    },
  };
}

function shipmentOf({ shipmentDetails: shipment }: Order) {
  if (!shipment) return undefined;
  const { lines, referenceNumber, cargoDescription, packageCount, grossWeightKg, volumeM3 } = shipment;
  // Marks are trimmed, blanks dropped and repeats counted once: "A", " A" and a blank give one
  // label, while lineCount would be 3.
  const labels = new Set(lines.map(({ marksOrBarcode }) => marksOrBarcode.trim()).filter(Boolean));
  return {
    ...{ referenceNumber, cargoDescription, packageCount, grossWeightKg, volumeM3 },
    lineCount: lines.length,
    packageLabelCount: labels.size,
    lines: lines.map(({ lineId, description, quantityMilli, quantity, unitCode }, position) => ({
      lineId,
      lineNumber: position + 1,
      description,
      orderedQuantityMilli: resolveLineQuantityMilli(quantityMilli, quantity),
      unitCode,
    })),
  };
}
