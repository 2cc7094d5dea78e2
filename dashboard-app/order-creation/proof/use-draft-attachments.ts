import { useRef, useState } from "react";
import {
  addAttachmentFiles,
  internalOrderAttachmentTransfer,
  ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
  type SelectedAttachment,
  uploadOrderDocumentAttachments,
} from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { type DraftAttachment, draftAttachmentFields } from "../rules/draft-attachments";

/** Uploads a selection; all of it or nothing. */
async function uploadOrderAttachments(selection: readonly SelectedAttachment[]): Promise<DraftAttachment[]> {
  const items = selection.map(({ file, ...item }) => ({ ...item, body: file, fileName: file.name }));
  const uploads = await uploadOrderDocumentAttachments(items, internalOrderAttachmentTransfer);
  return selection.flatMap(({ file, contentType, kind }, index) => {
    const upload = uploads[index];
    const { name, size, lastModified } = file;
    return upload
      ? {
          file: { name, size, lastModified },
          contentType,
          kind,
          uploadId: upload.uploadId,
          expiresAt: upload.expiresAt,
        }
      : [];
  });
}

/** The files of an order that does not exist yet. They are uploaded when they are chosen, so that the draft can keep them. */
export function useDraftAttachments(
  attachments: readonly DraftAttachment[],
  onChange: (fields: ReturnType<typeof draftAttachmentFields>) => void,
) {
  const t = useTranslations("orderAttachments");
  const [isUploading, setUploading] = useState(false);
  const latest = useRef({ attachments, onChange });
  latest.current = { attachments, onChange };

  async function add(files: File[], kind: string): Promise<void> {
    const result = addAttachmentFiles(attachments, files, kind);
    if (result.refused) return void toast.error(t("maximum", { count: ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT }));
    for (const { reason, fileName } of result.rejected) {
      toast.error(reason === "too_large" ? t("tooLarge", { fileName }) : t("unsupported"));
    }
    if (result.added.length === 0) return;
    setUploading(true);
    try {
      const uploaded = await uploadOrderAttachments(result.added);
      latest.current.onChange(draftAttachmentFields([...latest.current.attachments, ...uploaded]));
    } catch {
      toast.error(t("addFailed"));
    } finally {
      setUploading(false);
    }
  }

  const remove = (removed: DraftAttachment) =>
    onChange(draftAttachmentFields(attachments.filter((attachment) => attachment !== removed)));

  return { attachments, isUploading, add, remove };
}
