/*
 * Fills in the picture artifacts of a proof record when the record is read. withPictures goes
 * through the checkpoints, has drawPictures make files for a submitted one that holds none, and
 * then gives each artifact a download address. The drawing must come first, because the address is
 * looked up by the artifact id that storage hands back. The record passed in is itself changed and
 * returned.
 */
import { create } from "@bufbuild/protobuf";
import {
  OrderDocumentAttachmentKind,
  ProofOfDeliveryArtifactKind,
  ProofOfDeliveryArtifactSchema,
  ProofOfDeliveryCheckpointKind,
  type ProofOfDeliveryCheckpointRecord,
  type ProofOfDeliveryRecord,
} from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { drawGoodsPhoto, drawSignature, drawSignedPage } from "../documents/proof-pictures";

/** Addresses of files run out, so each answer has new ones. What the platform begins with is drawn when somebody looks. */
export function withPictures(backend: Backend, record: ProofOfDeliveryRecord): ProofOfDeliveryRecord {
  for (const checkpoint of record.checkpoints) {
    // Once drawn, the artifacts sit on the checkpoint, so a later pass over the same record only
    // renews the addresses.
    if (checkpoint.submittedAt && checkpoint.artifacts.length === 0) drawPictures(backend, record, checkpoint);
    for (const artifact of checkpoint.artifacts) {
      artifact.downloadUrl = backend.storage.download(artifact.artifactId)?.url ?? "";
    }
  }
  return record;
}

function drawPictures(
  { storage, store }: Backend,
  { orderId, policy }: ProofOfDeliveryRecord,
  checkpoint: ProofOfDeliveryCheckpointRecord,
): void {
  const { waypointIndex, submittedAt: capturedAt } = checkpoint;
  const isPickup = checkpoint.kind === ProofOfDeliveryCheckpointKind.PICKUP;
  // Folds the text into an unsigned 32-bit number, so the same stop yields the same seed: from 7,
  // a first letter "1" (code 49) gives 7 * 31 + 49 = 266.
  const seed = [...`${orderId}${waypointIndex}`].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 7);
  const add = (
    kind: ProofOfDeliveryArtifactKind,
    name: string,
    contentType: string,
    draw: (seed: number) => Uint8Array,
  ) => {
    // The count runs on across kinds, so two photos and a signature become photo-1, photo-2 and
    // signature-3, each with its own seed.
    const displayOrder = checkpoint.artifacts.length;
    const fileName = `${name}-${displayOrder + 1}`;
    const id = `${orderId}-${waypointIndex}-${fileName}`;
    const artifactId = storage.write({ id, fileName, contentType }, draw(seed + displayOrder));
    const artifact = { artifactId, kind, contentType, fileName, displayOrder, capturedAt };
    checkpoint.artifacts.push(create(ProofOfDeliveryArtifactSchema, artifact));
  };
  const { PHOTO, SIGNATURE, SIGNED_DELIVERY_NOTE } = ProofOfDeliveryArtifactKind;
  // A minimum of 0 falls back to one photo just as a missing policy does.
  const photoCount = (isPickup ? policy?.pickupMinPhotoCount : policy?.dropoffMinPhotoCount) || 1;
  for (let photo = 0; photo < photoCount; photo += 1) add(PHOTO, "photo", "image/png", drawGoodsPhoto);
  const isSigned = isPickup ? policy?.pickupSignatureRequired : policy?.dropoffSignatureRequired;
  if (isSigned) add(SIGNATURE, "signature", "image/svg+xml", drawSignature);
  const notes = store.orderAttachments
    .list(orderId)
    .filter(({ kind }) => kind === OrderDocumentAttachmentKind.DELIVERY_NOTE);
  // Only a drop-off gets signed pages, one for each delivery note attached to the order.
  if (isPickup) return;
  for (const _ of notes) add(SIGNED_DELIVERY_NOTE, "delivery-note", "image/png", drawSignedPage);
}
