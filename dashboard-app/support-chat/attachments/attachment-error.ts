/*
 * Turns a refused or failed attachment into one translated sentence. The error's reason picks a
 * key, the policy supplies the limits, and the caller's `t` finds the words.
 */
import { BYTES_PER_MB, type ChatAttachmentPolicy } from "#app/support-chat/messages";

export type ChatAttachmentError = {
  reason: "disabled" | "count" | "mime" | "size" | "empty" | "upload";
  mimeType?: string;
  fileName?: string;
};

type ErrorTextKey =
  | "attachmentEmpty"
  | "attachmentTooLarge"
  | "attachmentTooMany"
  | "attachmentUploadFailed"
  | "attachmentsDisabled"
  | "attachmentWrongType";

/** Why a file cannot go along, in the words of the caller's catalog. */
export function chatAttachmentErrorText(
  { reason, mimeType = "", fileName = "" }: ChatAttachmentError,
  { maxSizeBytes, maxAttachmentsPerMessage }: ChatAttachmentPolicy,
  t: (key: ErrorTextKey, values: { size: number; count: number; type: string; name: string }) => string,
): string {
  // All the texts get the same four values, whichever key is picked. The size is rounded to whole
  // megabytes, so a limit of 2.5 MB reads as 3.
  const values = {
    size: Math.round(maxSizeBytes / BYTES_PER_MB),
    count: maxAttachmentsPerMessage,
    type: mimeType,
    name: fileName,
  };
  if (reason === "size") return t("attachmentTooLarge", values);
  if (reason === "count") return t("attachmentTooMany", values);
  if (reason === "empty") return t("attachmentEmpty", values);
  if (reason === "upload") return t("attachmentUploadFailed", values);
  // Only "disabled" and "mime" get this far.
  return t(reason === "disabled" ? "attachmentsDisabled" : "attachmentWrongType", values);
}
