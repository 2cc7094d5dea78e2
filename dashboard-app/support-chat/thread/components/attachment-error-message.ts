/*
 * Picks the translated text for a refused attachment, filling in the policy's limit or the file's
 * type where the text needs it.
 */
import type { ChatAttachmentError } from "#app/support-chat/attachments";
import { BYTES_PER_MB, type ChatAttachmentPolicy } from "#app/support-chat/messages";
import type { useTranslations } from "#ui/environment";

/** Why a file cannot go with the message. */
export function attachmentErrorMessage(
  { reason, mimeType = "" }: ChatAttachmentError,
  { maxAttachmentsPerMessage, maxSizeBytes }: ChatAttachmentPolicy,
  t: ReturnType<typeof useTranslations<"inboxScreen.attachment">>,
): string {
  switch (reason) {
    case "count":
      return t("count", { count: maxAttachmentsPerMessage });
    case "size":
      // Rounded to whole megabytes: a limit of 2.6 MB reads as 3.
      return t("size", { size: Math.round(maxSizeBytes / BYTES_PER_MB) });
    case "mime":
      return t("mime", { type: mimeType });
    default:
      // The remaining reasons serve as translation keys themselves, so a new reason needs a text
      // of the same name.
      return t(reason);
  }
}
