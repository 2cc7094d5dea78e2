/*
 * Checks what was recorded at a stop, sends it, and tells the form how that is going. The
 * quantities are checked first, then the packages against them; after that a submission is built
 * from the draft and goes to handIn, whose handlers look after the busy state, the message and the
 * cleaning up. The draft is cleared after success alone, so a failed attempt can be repeated from
 * it.
 */
import { useState } from "react";
import { useDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { PodDraftKeeper } from "../data/pod-draft-keeper";
import { ProofFileError } from "../data/prepare-proof-file";
import type { PodUploadDraft } from "../data/upload-draft";
import { isAlreadyProven, type ProofOfDeliveryUploadLink } from "../data/upload-links";
import type { ProofOfDeliverySubmission, ProofUploadProgress } from "../data/upload-proof";
import { validateDeliveredLines } from "../rules/delivered-lines";
import { packageExceptionsMatchReceipts } from "../rules/package-proof";

/**
 * The form shows this number in the confirmation and the submission carries it, so the age that
 * was confirmed is the age that is sent.
 */
export const MINIMUM_AGE = 18;

type Submitted = {
  draft: PodUploadDraft;
  /** Fields that are shown; what nobody sees is not sent. */
  offered: { recipientName: boolean; cargoDescription: boolean; barcode: boolean };
  isLeftAtDoor: boolean;
  isNoteUnread: boolean;
};

type Options = {
  link: ProofOfDeliveryUploadLink;
  keeper: PodDraftKeeper;
  upload: (submission: ProofOfDeliverySubmission) => Promise<unknown>;
  isProven: () => Promise<boolean>;
  onBusyChange?: ((isBusy: boolean) => void) | undefined;
  onCompleted?: (() => Promise<unknown> | unknown) | undefined;
  onSubmitted: () => void;
  /** Some quantities do not add up; the fields now say which. */
  onWrongQuantities: () => void;
};

/** Hands in what was recorded at a stop. Whatever fails, nothing of it is lost. */
export function useProofSubmission({
  link,
  keeper,
  upload,
  isProven,
  onBusyChange,
  onCompleted,
  onSubmitted,
  onWrongQuantities,
}: Options) {
  const t = useTranslations("orderPodUpload");
  const tPackages = useTranslations("packageProof");
  const { telemetry } = useDashboardPlatform();
  const [progress, setProgress] = useState<ProofUploadProgress>();
  const [message, setMessage] = useState("");
  const [showLineErrors, setShowLineErrors] = useState(false);

  const { mutate: handIn, isPending: isBusy } = useChange({
    async send(submission: ProofOfDeliverySubmission) {
      try {
        await upload(submission);
      } catch (error) {
        // A proof that is already there counts as success: the error ends here, so onSuccess runs
        // and the draft is cleared. Other errors go on to onError and leave the draft alone.
        if (!isAlreadyProven(error)) throw error;
        toast.info(t("alreadySubmitted"));
      }
    },
    // The next press sends the same submission, which the draft names also after a reload.
    ifUnanswered: async () => (await isProven()) || undefined,
    onMutate() {
      onBusyChange?.(true);
      setMessage("");
    },
    // The form is told first, before the slower work. A draft that can't be cleared is ignored,
    // because the proof has arrived and onCompleted still has to run.
    async onSuccess() {
      onSubmitted();
      await keeper.clear().catch(() => {});
      await onCompleted?.();
    },
    // A file that can't be prepared is named to the person and not reported to telemetry; other
    // failures are reported and get a general message.
    onError(error) {
      if (error instanceof ProofFileError) {
        setMessage(joinFacts([error.fileName, t("fileProcessingFailed")]));
        return;
      }
      telemetry.captureError(error, { operation: "order-pod-upload", checkpoint: link.checkpoint });
      setMessage(t("uploadFailed"));
    },
    onSettled() {
      setProgress(undefined);
      onBusyChange?.(false);
    },
  });

  const submit = ({ draft, offered, isLeftAtDoor, isNoteUnread }: Submitted) => {
    const { deliveryNoteAttachments = [], shipment } = link.orderContext ?? {};
    const lines = shipment?.lines ?? [];
    // The result holds the wrong lines, so a size above zero stops the sending. The flag is also
    // set when all is well, which takes away the marks of an earlier attempt.
    const isWrong = validateDeliveredLines(lines, draft.lineReceipts).size > 0;
    setShowLineErrors(isWrong);
    if (isWrong) {
      setMessage(t("receipts.invalidMessage"));
      onWrongQuantities();
      return;
    }
    // Compared only once the quantities themselves are valid, and skipped for a shipment without
    // lines.
    if (lines.length > 0 && !packageExceptionsMatchReceipts(draft.packageEvidence, draft.lineReceipts)) {
      setMessage(tPackages("receiptMismatch"));
      return;
    }
    // The draft may hold more than applies now, so parts are left out here: the signature at the
    // door, loose note files when the order has notes, and the age note without a confirmed age.
    // Two photos for one note and one for another become three entries, each with its note's id.
    // requestId and uploadedFiles come from the draft, so a repeated attempt carries the same
    // ones.
    handIn({
      token: link.token,
      files: [...draft.photos, ...draft.otherFiles],
      signatureFiles: draft.signatureFile && !isLeftAtDoor ? [draft.signatureFile] : [],
      signedDeliveryNoteFiles: deliveryNoteAttachments.length > 0 ? [] : draft.signedDeliveryNoteFiles,
      signedDeliveryNotes: Object.entries(draft.linkedSignedDeliveryNoteFiles).flatMap(([id, files]) =>
        files.map((file) => ({ file, sourceDocumentAttachmentId: id })),
      ),
      recipientName: offered.recipientName ? draft.recipientName.trim() : "",
      cargoDescription: offered.cargoDescription ? draft.cargoDescription.trim() : "",
      barcodeValue: offered.barcode ? draft.barcodeValue.trim() : "",
      packageEvidence: draft.packageEvidence,
      leftAtDoor: isLeftAtDoor,
      ageVerificationVerified: draft.ageVerified,
      ageVerificationMinimumAge: draft.ageVerified ? MINIMUM_AGE : 0,
      ageVerificationNote: draft.ageVerified ? draft.ageVerificationNote.trim() : "",
      lineReceipts: draft.lineReceipts,
      noteUnread: isNoteUnread,
      requestId: draft.requestId,
      uploadedFiles: draft.uploadedFiles,
      onProgress: setProgress,
      // The function form adds to the uploads recorded by now; spreading the draft from the time
      // of the press would drop files finished since. Waiting for flush holds the callback open
      // until the keeper is through with it.
      onFileUploaded: async (key, file) => {
        keeper.update(({ uploadedFiles }) => ({ uploadedFiles: { ...uploadedFiles, [key]: file } }));
        await keeper.flush();
      },
    });
  };

  const progressText = () => {
    if (!progress) return t("uploading");
    const { phase, completed, total } = progress;
    // Counts the file in hand, not the finished ones: 2 of 5 completed reads as file 3 of 5. The
    // minimum keeps 5 of 5 from becoming 6.
    const count = { current: Math.min(completed + 1, total), total };
    if (phase === "saving") return t("savingProof");
    return phase === "preparing" ? t("preparingFile", count) : t("uploadingFile", count);
  };
  return { submit, isBusy, message, showLineErrors, progressText: isBusy ? progressText() : "" };
}
