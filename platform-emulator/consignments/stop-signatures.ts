import {
  type Consignment,
  ConsignmentFormat,
  ConsignmentNoConsigneeReason,
  ConsignmentPartyRole,
  ConsignmentSignatureDecision,
  ConsignmentSignatureMethod,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { ConsignmentDeliveredLine, Order } from "#sdk/gen/orders/v1/order_pb";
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
  /** What has arrived of each line, as it was recorded before he signed. */
  lineReceipts: readonly ConsignmentDeliveredLine[];
};

/** What is missing, damaged or refused of a line, in the language of the notes. */
function reservationOf(line: ConsignmentDeliveredLine) {
  const deviations = [
    [line.shortageQuantityMilli, "fehlend"],
    [line.damagedQuantityMilli, "beschädigt"],
    [line.refusedQuantityMilli, "abgelehnt"],
  ] as const;
  const counts = deviations.flatMap(([milli, word]) =>
    milli > 0n ? `${(Number(milli) / 1000).toLocaleString("de")} ${word}` : [],
  );
  const reasons = [line.reservationText, line.refusalReason].map((text) => text.trim()).filter(Boolean);
  return {
    lineId: line.lineId,
    reason: [counts.join(", "), [...new Set(reasons)].join("; ")].filter(Boolean).join(": "),
  };
}

const { SENDER, CARRIER, CONSIGNEE } = ConsignmentPartyRole;
const { ISSUED, AWAITING_SENDER } = ConsignmentStatus;

/** Says in one line in which condition the goods have arrived; nothing when all is as ordered. */
export const conditionOf = (lines: readonly ConsignmentDeliveredLine[]): string =>
  lines
    .filter(deviates)
    .map((line) => reservationOf(line).reason)
    .join("; ");

const deviates = (line: ConsignmentDeliveredLine) =>
  line.shortageQuantityMilli > 0n || line.damagedQuantityMilli > 0n || line.refusedQuantityMilli > 0n;

/** What is signed at a stop also signs its consignment notes: the driver takes over, sender and consignee sign on his device. */
export function signNotesAtStop(backend: Pick<Backend, "store" | "clock">, order: Order, handover: Handover): void {
  const { waypointId, driverName, driverUserId, partyName, isSigned, leftAtDoor, photoCount, lineReceipts } = handover;
  const reservations = lineReceipts.filter(deviates).map(reservationOf);
  const sign = (note: Consignment, role: ConsignmentPartyRole, signerName: string) => {
    const isDue = !note.currentRevision?.acceptances.some((acceptance) => acceptance.role === role);
    if (!isDue || !signerName) return note;
    const method = role === CARRIER ? ConsignmentSignatureMethod.ACCOUNT : ConsignmentSignatureMethod.CARRIER_DEVICE;
    try {
      return signNote(backend, note, {
        role,
        signerName,
        method,
        decision: ConsignmentSignatureDecision.ACCEPT,
        reservations: role === CONSIGNEE ? reservations : [],
      });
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
