import type { ChatAttachmentPolicy } from "#app/support-chat/messages";

export type ChatAttachmentError = { reason: "disabled" | "count" | "mime" | "size" | "upload"; mimeType?: string };

const BYTES_PER_MB = 1_048_576;

type ErrorTextKey =
  "attachmentTooLarge" | "attachmentTooMany" | "attachmentUploadFailed" | "attachmentsDisabled" | "attachmentWrongType";

/** Why a file cannot go along, in the words of the caller's catalog. */
export function chatAttachmentErrorText(
  { reason }: ChatAttachmentError,
  { maxSizeBytes, maxAttachmentsPerMessage }: ChatAttachmentPolicy,
  t: (key: ErrorTextKey, values?: Record<string, number>) => string,
): string {
  if (reason === "size") return t("attachmentTooLarge", { size: Math.round(maxSizeBytes / BYTES_PER_MB) });
  if (reason === "count") return t("attachmentTooMany", { count: maxAttachmentsPerMessage });
  if (reason === "upload") return t("attachmentUploadFailed");
  return t(reason === "disabled" ? "attachmentsDisabled" : "attachmentWrongType");
}
