/*
 * Hands newly picked files straight to the owner through onAdd and draws the list the owner passes
 * back, so no choice is kept here. While items is empty, the drop zone stands alone, without count
 * or list. Once there are files, the count stands beside the same maximum that the zone's call to
 * action names. Removal goes by position: each row sends its index to onRemove.
 */
import { FileText, Image, X } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { FileDropZone } from "#ui/fields";
import { Button } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import type { ListedAttachment } from "../rules/attachment-selection";
import {
  isImageAttachment,
  ORDER_DOCUMENT_ATTACHMENT_ACCEPT,
  ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
} from "../rules/order-attachments";

type AttachmentDropZoneProps = {
  inputId: string;
  items: readonly ListedAttachment[];
  /**
   * Gets what was just picked, not the whole choice; merging it and checking limits is left to the
   * owner.
   */
  onAdd: (files: File[]) => void;
  /**
   * The index counts within items as last rendered, so the owner must remove from a list in that
   * same order.
   */
  onRemove: (index: number) => void;
  disabled?: boolean;
};

/** Takes the files for an order and lists those that are chosen. */
export function AttachmentDropZone({ inputId, items, onAdd, onRemove, disabled = false }: AttachmentDropZoneProps) {
  const t = useTranslations("orderAttachments");
  return (
    <div className="flex flex-col gap-3 text-sm">
      <FileDropZone
        multiple
        inputId={inputId}
        accept={ORDER_DOCUMENT_ATTACHMENT_ACCEPT}
        disabled={disabled}
        onFilesSelect={onAdd}
      >
        {t("dropzoneCta", { count: ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT })}
      </FileDropZone>
      {items.length > 0 && (
        <>
          <p className="text-trovela-grey tabular-nums">
            {t("count", { count: items.length })} / {ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT}
          </p>
          <ul ref={nextFocusRef} className="thin-scrollbar max-h-56 overflow-y-auto rounded-lg border [&>*+*]:border-t">
            {items.map((item, index) => {
              const Icon = isImageAttachment(item) ? Image : FileText;
              // Together the three make the row's React key, so listed files must differ in at
              // least one of them.
              const { name, lastModified, size } = item.file;
              return (
                <li key={`${name}-${lastModified}-${size}`} className="flex items-center gap-2 py-1 ps-3 pe-1">
                  <Icon aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
                  <span className="min-w-0 flex-1 truncate">{name}</span>
                  <Button
                    variant="ghost"
                    size="icon"
                    className="size-9"
                    disabled={disabled}
                    aria-label={t("removeFile", { fileName: name })}
                    onClick={() => onRemove(index)}
                  >
                    <X aria-hidden="true" className="size-4" />
                  </Button>
                </li>
              );
            })}
          </ul>
        </>
      )}
    </div>
  );
}
