/*
 * Turns the requirements of a stop and what the driver has entered so far into an ordered list of
 * steps with a done flag. It is a pure function without state, so the caller runs it again with
 * new progress. A step that is not asked for is left out instead of being marked done.
 */
import type { PodStopRequirements } from "#app/transport-documents/proof-policy";

export type PodChecklistItemId =
  "cash" | "barcode" | "cargo" | "age" | "recipient" | "signature" | "signedDeliveryNote" | "photos" | "consignment";

export type PodChecklistItem = { id: PodChecklistItemId; done: boolean; optional?: boolean };

export type PodChecklistProgress = {
  recipientName: string;
  cashConfirmed: boolean;
  packagesComplete: boolean;
  cargoDescription: string;
  ageVerified: boolean;
  signatureCaptured: boolean;
  signedDeliveryNotesComplete: boolean;
  photoCount: number;
};

/** The consignment note of a stop, as far as it asks something of the driver. */
export type StopConsignment = {
  state: string;
  checkpoint: "pickup" | "dropoff";
  item?: PodChecklistItem | undefined;
};

/** What is to be done at a stop, in the order in which drivers do it. */
export function podStopChecklist(
  requirements: PodStopRequirements,
  isCashRequired: boolean,
  progress: PodChecklistProgress,
  consignment?: StopConsignment,
): PodChecklistItem[] {
  // Nobody is there to sign a note when the goods are left at the door.
  const note = requirements.leftAtDoor ? undefined : consignment;
  // With a note and a required signature, the signature step stands for both, so the note's own
  // item is mostly hidden.
  const isNoteSigned = note !== undefined && requirements.signature;
  const isPickupNote = note?.checkpoint === "pickup";
  // A signed note keeps its own item when that item is optional, or at pickup once its state is no
  // longer "open".
  const showsNote = !isNoteSigned || note.item?.optional || (isPickupNote && note.state !== "open");
  const noteItem = note?.item && showsNote ? [note.item] : [];
  const hasName = progress.recipientName.trim() !== "";
  const item = (isAsked: boolean, id: PodChecklistItemId, done: boolean): PodChecklistItem[] =>
    isAsked ? [{ id, done }] : [];
  // A pickup note comes first, any other note follows the signature. While a signed note is
  // "open", a captured signature still counts as not done. With a minimum of 2 photos, 1 photo
  // leaves "photos" undone.
  return [
    ...(isPickupNote ? noteItem : []),
    ...item(isCashRequired, "cash", progress.cashConfirmed),
    ...item(requirements.barcode, "barcode", progress.packagesComplete),
    ...item(requirements.cargoDescription, "cargo", progress.cargoDescription.trim() !== ""),
    ...item(requirements.ageVerification, "age", progress.ageVerified),
    ...item(requirements.recipientName && !requirements.signature, "recipient", hasName),
    ...item(
      requirements.signature,
      "signature",
      progress.signatureCaptured &&
        (hasName || !requirements.recipientName) &&
        !(isNoteSigned && note.state === "open"),
    ),
    ...(isPickupNote ? [] : noteItem),
    ...item(requirements.signedDeliveryNote, "signedDeliveryNote", progress.signedDeliveryNotesComplete),
    ...item(requirements.minimumPhotos > 0, "photos", progress.photoCount >= requirements.minimumPhotos),
  ];
}
