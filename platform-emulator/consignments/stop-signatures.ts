import {
  type Consignment,
  ConsignmentFormat,
  ConsignmentNoConsigneeReason,
  ConsignmentPartyRole,
  ConsignmentSignatureDecision,
  ConsignmentSignatureMethod,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { declareDelivered, signNote } from "./notes";

type Handover = {
  waypointId: string;
  driverName: string;
  driverUserId: string;
  /** Who stands at the stop, and whether he has signed on the driver's device. */
  partyName: string;
  isSigned: boolean;
  leftAtDoor: boolean;
  photoCount: number;
};

const { SENDER, CARRIER, CONSIGNEE } = ConsignmentPartyRole;
const { ISSUED, AWAITING_SENDER } = ConsignmentStatus;

/** What is signed at a stop also signs its consignment notes: the driver takes over, sender and consignee sign on his device. */
export function signNotesAtStop(backend: Backend, order: Order, handover: Handover): void {
  const { waypointId, driverName, driverUserId, partyName, isSigned, leftAtDoor, photoCount } = handover;
  const sign = (note: Consignment, role: ConsignmentPartyRole, signerName: string) => {
    const isDue = !note.currentRevision?.acceptances.some((acceptance) => acceptance.role === role);
    if (!isDue || !signerName) return note;
    const method = role === CARRIER ? ConsignmentSignatureMethod.ACCOUNT : ConsignmentSignatureMethod.CARRIER_DEVICE;
    try {
      return signNote(backend, note, { role, signerName, method, decision: ConsignmentSignatureDecision.ACCEPT });
    } catch {
      // Drafts, papers and closed notes are not signed here.
      return note;
    }
  };
  for (const note of backend.store.consignments.list(order.id)) {
    const { pickupWaypointId, deliveryWaypointId } = note.currentRevision?.contents ?? {};
    if (pickupWaypointId === waypointId) {
      const sent = isSigned ? sign(note, SENDER, partyName) : note;
      sign(sent, CARRIER, driverName);
    }
    if (deliveryWaypointId !== waypointId) continue;
    const isOpen = note.mode === ConsignmentFormat.ELECTRONIC && [ISSUED, AWAITING_SENDER].includes(note.state);
    if (isSigned) sign(note, CONSIGNEE, partyName);
    else if (leftAtDoor && isOpen) {
      const reason = ConsignmentNoConsigneeReason.LEFT_AT_DOOR;
      declareDelivered(backend, note, 0n, { reason, declaredByUserId: driverUserId, proofPhotoCount: photoCount });
    }
  }
}
