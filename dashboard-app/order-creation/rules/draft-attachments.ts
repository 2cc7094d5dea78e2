import { earliestAttachmentExpiry, type ListedAttachment, type UploadedAttachment } from "#app/transport-documents";
import { enforceSignedDeliveryNote, type PodPolicy } from "#app/transport-documents/proof-policy";
import type { OrderDraft } from "./order-draft";

/** A file that is uploaded and waits for its order. */
export type DraftAttachment = ListedAttachment & Pick<UploadedAttachment, "uploadId" | "expiresAt">;

export const DELIVERY_NOTE = "delivery_note";

/** Everything that a draft says of its files. */
export function draftAttachmentFields(attachments: readonly DraftAttachment[]) {
  const expiresAt = earliestAttachmentExpiry(attachments);
  const deliveryNote = attachments.find(({ kind }) => kind === DELIVERY_NOTE);
  return {
    internalDocumentAttachments: [...attachments],
    internalDocumentAttachmentUploadIds: attachments.map(({ uploadId }) => uploadId),
    internalDocumentAttachmentUploadExpiresAt: expiresAt ?? "",
    internalDeliveryNoteAttachmentFileName: deliveryNote?.file.name ?? "",
  } satisfies Partial<OrderDraft>;
}

/** The proof that an order asks for, where it does not leave that to its fleet. Delivery notes come back signed. */
export const draftPodPolicy = ({
  proofOfDeliveryPolicyOverride: policy,
  internalDeliveryNoteAttachmentFileName: deliveryNote,
}: OrderDraft): PodPolicy | undefined => policy && enforceSignedDeliveryNote(policy, Boolean(deliveryNote));
