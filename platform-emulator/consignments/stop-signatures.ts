import {
  type Consignment,
  ConsignmentPartyRole,
  ConsignmentSignatureDecision,
  ConsignmentSignatureMethod,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { signNote } from "./notes";

type Handover = {
  waypointId: string;
  driverName: string;
  /** Who stands at the stop, and whether he has signed on the driver's device. */
  partyName: string;
  isSigned: boolean;
};

const { SENDER, CARRIER, CONSIGNEE } = ConsignmentPartyRole;

/** What is signed at a stop also signs its consignment notes: the driver takes over, sender and consignee sign on his device. */
export function signNotesAtStop(backend: Backend, order: Order, handover: Handover): void {
  const { waypointId, driverName, partyName, isSigned } = handover;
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
    if (deliveryWaypointId === waypointId && isSigned) sign(note, CONSIGNEE, partyName);
  }
}
