import {
  type AttachmentContentType,
  ORDER_DOCUMENT_ATTACHMENT_MAX_BYTES,
  ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
  resolveAttachmentContentType,
} from "./order-attachments";

/** A file that is chosen and not uploaded yet. */
export type SelectedAttachment = { file: File; contentType: AttachmentContentType; kind: string };

export type RejectedFile = { fileName: string; reason: "unsupported" | "too_large" };

export type AttachmentSelection =
  { refused: "maximum" } | { refused?: undefined; selection: SelectedAttachment[]; rejected: RejectedFile[] };

const isSameFile = (one: File, other: File) =>
  one.name === other.name && one.size === other.size && one.lastModified === other.lastModified;

/** The selection with these files too. Files that do not suit stay outside; too many change nothing. */
export function addAttachmentFiles(
  selected: readonly SelectedAttachment[],
  files: readonly File[],
  kind: string,
  maxCount = ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
): AttachmentSelection {
  const selection = [...selected];
  const rejected: RejectedFile[] = [];
  for (const file of files) {
    const contentType = resolveAttachmentContentType({ mimeType: file.type, fileName: file.name });
    if (!contentType) rejected.push({ fileName: file.name, reason: "unsupported" });
    else if (file.size > ORDER_DOCUMENT_ATTACHMENT_MAX_BYTES) {
      rejected.push({ fileName: file.name, reason: "too_large" });
    } else if (!selection.some((item) => isSameFile(item.file, file))) selection.push({ file, contentType, kind });
  }
  return selection.length > maxCount ? { refused: "maximum" } : { selection, rejected };
}
