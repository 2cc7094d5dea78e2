/*
 * Picks the first note in the given order that is electronic, still open, bound to this waypoint
 * and not yet signed by the party due there; undefined if none fits.
 */
import { type Consignment, ConsignmentFormat, ConsignmentPartyRole } from "#sdk/gen/documents/v1/consignments_pb";
import { stageOfNote } from "./note-actions";
import { revisionHasParty } from "./note-facts";

const { CARRIER, CONSIGNEE } = ConsignmentPartyRole;

/** The note that is signed where the driver stands: at takeover by him, at delivery by the consignee. */
export function noteDueAtStop(
  notes: readonly Consignment[],
  checkpoint: "pickup" | "dropoff",
  waypointId: string,
): Consignment | undefined {
  const isPickup = checkpoint === "pickup";
  return notes.find((note) => {
    const { currentRevision: revision } = note;
    const stop = isPickup ? revision?.contents?.pickupWaypointId : revision?.contents?.deliveryWaypointId;
    const isOpen =
      note.mode === ConsignmentFormat.ELECTRONIC && ["sender", "pickup", "transit"].includes(stageOfNote(note));
    const hasSigned = revision !== undefined && revisionHasParty(revision, isPickup ? CARRIER : CONSIGNEE);
    // An empty waypoint id must match nothing, since a note whose own waypoint id is empty would
    // otherwise compare equal.
    return isOpen && !hasSigned && waypointId !== "" && stop === waypointId;
  });
}
