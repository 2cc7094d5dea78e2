import {
  type AttachmentContentType,
  ORDER_DOCUMENT_ATTACHMENT_MAX_BYTES,
  ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
  resolveAttachmentContentType,
} from "./order-attachments";

/** What tells one chosen file from another. */
export type FileIdentity = Pick<File, "name" | "size" | "lastModified">;

/** A file that is listed for an order, wherever its contents are by now. */
export type ListedAttachment = { file: FileIdentity; contentType: AttachmentContentType; kind: string };

/** A file that is chosen and not uploaded yet. */
export type SelectedAttachment = ListedAttachment & { file: File };

export type RejectedFile = { fileName: string; reason: "unsupported" | "too_large" };

export type AttachmentSelection<Item extends ListedAttachment = SelectedAttachment> =
  | { refused: "maximum" }
  | {
      refused?: undefined;
      selection: (Item | SelectedAttachment)[];
      added: SelectedAttachment[];
      rejected: RejectedFile[];
    };

const isSameFile = (one: FileIdentity, other: FileIdentity) =>
  one.name === other.name && one.size === other.size && one.lastModified === other.lastModified;

/** The selection with these files too. Files that do not suit stay outside; too many change nothing. */
export function addAttachmentFiles<Item extends ListedAttachment = SelectedAttachment>(
  selected: readonly Item[],
  files: readonly File[],
  kind: string,
  maxCount = ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
): AttachmentSelection<Item> {
  const added: SelectedAttachment[] = [];
  const rejected: RejectedFile[] = [];
  for (const file of files) {
    const contentType = resolveAttachmentContentType({ mimeType: file.type, fileName: file.name });
    if (!contentType) rejected.push({ fileName: file.name, reason: "unsupported" });
    else if (file.size > ORDER_DOCUMENT_ATTACHMENT_MAX_BYTES) {
      rejected.push({ fileName: file.name, reason: "too_large" });
    } else if (![...selected, ...added].some((item) => isSameFile(item.file, file))) {
      added.push({ file, contentType, kind });
    }
  }
  const selection = [...selected, ...added];
  return selection.length > maxCount ? { refused: "maximum" } : { selection, added, rejected };
}
