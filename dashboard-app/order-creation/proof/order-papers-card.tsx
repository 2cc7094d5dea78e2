/*
 * Connects the attachments and the proof policy of an order to the proof section. One upload hook
 * serves both file pickers, so an upload begun in one of them disables the other as well. The
 * attachments stay one list and are split by kind just for display. File changes and policy edits
 * leave through the same onChange, each as a partial set of fields.
 */
import { useId } from "react";
import { AttachmentDropZone } from "#app/transport-documents";
import type { PodPolicy } from "#app/transport-documents/proof-policy";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { DELIVERY_NOTE, type DraftAttachment, type draftAttachmentFields } from "../rules/draft-attachments";
import { InternalProofSection } from "./internal-proof-section";
import { useDraftAttachments } from "./use-draft-attachments";

type OrderPapersCardProps = {
  attachments: readonly DraftAttachment[];
  /** What the fleet asks of its drivers, unless this order says otherwise. */
  fleetPolicy: PodPolicy;
  /**
   * Undefined means that the order has no policy of its own; the component then works with
   * fleetPolicy.
   */
  policy: PodPolicy | undefined;
  /**
   * The caller has to merge these fields: a policy edit sends the override alone, and a file
   * change sends the attachment fields.
   */
  onChange: (
    fields: { proofOfDeliveryPolicyOverride?: PodPolicy } & Partial<ReturnType<typeof draftAttachmentFields>>,
  ) => void;
  isUploading: boolean;
  onUploadingChange: (isUploading: boolean) => void;
};

/** Files and proof of an order that a fleet enters for itself. */
export function OrderPapersCard({
  attachments,
  fleetPolicy,
  policy = fleetPolicy,
  onChange,
  ...uploading
}: OrderPapersCardProps) {
  const files = useDraftAttachments({
    ...uploading,
    attachments,
    // If the order still follows the fleet, the first delivery note copies the fleet's policy into
    // the order. Without a note name the spread adds nothing, so an override set earlier is left
    // as it is.
    onChange: (fields) =>
      // With delivery notes the order needs a policy of its own, in which they come back signed.
      onChange({
        ...fields,
        ...(fields.internalDeliveryNoteAttachmentFileName && { proofOfDeliveryPolicyOverride: policy }),
      }),
  });
  const notes = attachments.filter(({ kind }) => kind === DELIVERY_NOTE);
  // The exact complement of the filter above, so a file of an unknown kind still shows up among
  // the others.
  const others = attachments.filter(({ kind }) => kind !== DELIVERY_NOTE);
  return (
    <InternalProofSection
      podPolicy={policy}
      onPodPolicyChange={(proofOfDeliveryPolicyOverride) => onChange({ proofOfDeliveryPolicyOverride })}
      deliveryNotes={{ count: notes.length, content: <FileChoice files={files} listed={notes} kind={DELIVERY_NOTE} /> }}
      attachmentCount={others.length}
    >
      <FileChoice files={files} listed={others} kind="other" />
    </InternalProofSection>
  );
}

export function UploadingPapers() {
  const t = useTranslations("orderAttachments");
  return (
    <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
      <Spinner className="size-4" />
      {t("uploading")}
    </p>
  );
}

type FileChoiceProps = {
  files: ReturnType<typeof useDraftAttachments>;
  listed: readonly DraftAttachment[];
  /**
   * Given to each file added through this picker, which decides the list it appears in afterwards.
   */
  kind: string;
};

function FileChoice({ files, listed, kind }: FileChoiceProps) {
  return (
    <>
      <AttachmentDropZone
        inputId={useId()}
        items={listed}
        disabled={files.isUploading}
        onAdd={(chosen) => files.add(chosen, kind)}
        onRemove={(index) => {
          // The index counts within the filtered list: the first of the others may be third in the
          // draft. So the object itself is handed on, and remove finds it by identity.
          const removed = listed[index];
          if (removed) files.remove(removed);
        }}
      />
      {files.isUploading && <UploadingPapers />}
    </>
  );
}
