/*
 * Uploads files for an order draft as soon as they are chosen and reports the new attachment
 * fields through onChange. The list itself belongs to the caller. A choice is checked first, then
 * uploaded, and what arrived is appended to the list as it stands at that moment; what failed is
 * named in a toast whose retry sends just those files again.
 */
import { useEffect, useRef } from "react";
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

type Uploads = { uploaded: DraftAttachment[]; failed: SelectedAttachment[] };

async function uploadOrderAttachments(selection: readonly SelectedAttachment[]): Promise<Uploads> {
  const items = selection.map(({ file, ...item }) => ({ ...item, body: file, fileName: file.name }));
  // Holds positions in the selection, which is how failures find their way back to their files.
  const failures = new Set<number>();
  const uploads = await uploadOrderDocumentAttachments(items, internalOrderAttachmentTransfer, {
    onFailed: (index) => failures.add(index),
  });
  // Uploads are matched to files by position. The File object is reduced to name, size and date,
  // so the draft holds plain data; an entry without an upload is left out.
  const uploaded = selection.flatMap(({ file, contentType, kind }, index) => {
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
  // These keep their File objects, which a retry needs to send the content again.
  return { uploaded, failed: selection.filter((_, index) => failures.has(index)) };
}

/**
 * A fixed id lets a new upload, or leaving the form, take away the earlier failure message.
 */
const FAILED_TOAST = "order-papers-failed";

type DraftAttachmentsOptions = {
  attachments: readonly DraftAttachment[];
  onChange: (fields: ReturnType<typeof draftAttachmentFields>) => void;
  /** The form waits for what is on its way. */
  isUploading: boolean;
  onUploadingChange: (isUploading: boolean) => void;
};

/** The files of an order that does not exist yet. They are uploaded when they are chosen, so that the draft can keep them. */
export function useDraftAttachments({
  attachments,
  onChange,
  isUploading,
  onUploadingChange,
}: DraftAttachmentsOptions) {
  const t = useTranslations("orderAttachments");
  const tCommon = useTranslations("common");
  // An upload outlives the render that started it. Reading the list through this ref keeps a late
  // result from overwriting changes made in the meantime.
  const latest = useRef({ attachments, onChange });
  latest.current = { attachments, onChange };
  useEffect(() => () => void toast.dismiss(FAILED_TOAST), []);

  const save = (added: readonly DraftAttachment[]) =>
    latest.current.onChange(draftAttachmentFields([...latest.current.attachments, ...added]));

  async function upload(selection: readonly SelectedAttachment[]): Promise<void> {
    toast.dismiss(FAILED_TOAST);
    onUploadingChange(true);
    // The draft has to be there for what arrives when the form is closed.
    save([]);
    // Results can be mixed: of three files with one failure, two are saved and the third is named
    // in the toast.
    const { uploaded, failed } = await uploadOrderAttachments(selection);
    onUploadingChange(false);
    if (uploaded.length > 0) save(uploaded);
    if (failed.length === 0) return;
    toast.error(t("addFailed"), {
      id: FAILED_TOAST,
      description: failed.map(({ file }) => file.name).join(", "),
      // An order must not go out without them unseen.
      duration: 0,
      actionProps: { children: tCommon("retry"), onClick: () => void upload(failed) },
    });
  }

  async function add(files: File[], kind: string): Promise<void> {
    // A refusal concerns the whole choice and nothing is uploaded; a rejection concerns one file,
    // and the rest go on.
    const result = addAttachmentFiles(attachments, files, kind);
    if (result.refused) return void toast.error(t("maximum", { count: ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT }));
    for (const { reason, fileName } of result.rejected) {
      toast.error(reason === "too_large" ? t("tooLarge", { fileName }) : t("unsupported"));
    }
    if (result.added.length > 0) await upload(result.added);
  }

  // Compares by identity, so it needs the very object from attachments and not a copy.
  const remove = (removed: DraftAttachment) =>
    onChange(draftAttachmentFields(attachments.filter((attachment) => attachment !== removed)));

  return { attachments, isUploading, add, remove };
}
