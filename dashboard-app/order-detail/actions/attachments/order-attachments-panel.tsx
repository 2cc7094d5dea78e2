/*
 * Lists an order's attachments and lets the user open, add and remove them. The attachments hook
 * supplies the list and both mutations; the panel narrows the list to its group and keeps track of
 * which file is being opened. Opening may first refetch the list to get a usable download link,
 * then fills the preview. Rows confirm a removal themselves and report back through callbacks, and
 * additions go through the upload dialog.
 */
import { FileText, Image, Paperclip, X } from "lucide-react";
import { useState } from "react";
import {
  DocumentPreview,
  hasFreshDownloadUrl,
  isAttachmentInUseError,
  isImageAttachment,
  isRemovableAttachment,
  ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
  type PreviewedDocument,
} from "#app/transport-documents";
import { type OrderDocumentAttachment, OrderDocumentAttachmentKind } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { ConfirmDialog, nextFocusRef } from "#ui/overlays";
import { toast } from "#ui/toast";
import { AddAttachmentsDialog } from "./add-attachments-dialog";
import { useOrderAttachments } from "./use-order-attachments";

export type OrderAttachmentsPanelProps = {
  orderId: string;
  canEdit: boolean;
  /**
   * When false the panel renders nothing, and the attachments hook is told so too.
   */
  fileTransfersSupported: boolean;
  /** After a file was added or removed. */
  onChanged?: () => void;
  onAdded?: () => void;
  /** `others` is everything but the delivery notes. */
  group?: "all" | "deliveryNotes" | "others";
};

/**
 * Kinds with a label of their own; any other kind falls back to "kindOther".
 */
const kindKeys = new Map([
  [OrderDocumentAttachmentKind.DELIVERY_NOTE, "kindDeliveryNote"],
  [OrderDocumentAttachmentKind.SOURCE_DOCUMENT, "kindSourceDocument"],
] as const);

/**
 * Searches the entries instead of calling `get`, because the map's key type admits just these two
 * kinds while an attachment may have any.
 */
const kindKey = ({ kind }: OrderDocumentAttachment) =>
  [...kindKeys].find(([known]) => known === kind)?.[1] ?? "kindOther";

/** The files that people have added to an order. */
export function OrderAttachmentsPanel({
  orderId,
  canEdit,
  fileTransfersSupported,
  onChanged,
  onAdded,
  group = "all",
}: OrderAttachmentsPanelProps) {
  const t = useTranslations("orderAttachments");
  const tDocuments = useTranslations("orderSheet.documents");
  // A panel for "others" shows neither the loading line nor the load error, but it still hides its
  // add button in both cases.
  const { attachments, isLoading, hasFailed, refetch, add, remove } = useOrderAttachments(
    orderId,
    fileTransfersSupported,
  );
  const [isAdding, setAdding] = useState(false);
  // Holds the id of the attachment whose link is being fetched; the empty string means none. While
  // it is set, every row's open button is disabled.
  const [openingId, setOpeningId] = useState("");
  const [preview, setPreview] = useState<PreviewedDocument | null>(null);
  // Has to come after all hooks, since React needs the same hooks in the same order on each
  // render.
  if (!fileTransfersSupported) return null;

  const isNotesOnly = group === "deliveryNotes";
  // Both sides of the comparison are booleans. For "others", `isNotesOnly` is false, so a file
  // stays when it is not a delivery note; for "deliveryNotes" it stays when it is one.
  const shown = attachments.filter(
    ({ kind }) => group === "all" || isNotesOnly === (kind === OrderDocumentAttachmentKind.DELIVERY_NOTE),
  );
  // Counts all attachments, not just the shown ones, because the limit applies to the whole order.
  // With a limit of 10 and 7 files, 2 of them delivery notes, a panel for delivery notes still
  // takes 3 and not 8.
  const capacity = ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT - attachments.length;

  const open = async (listed: OrderDocumentAttachment) => {
    // One file is opened at a time; a second press during the refetch is ignored.
    if (openingId) return;
    setOpeningId(listed.id);
    // Download links expire. A link that is still fresh is used at once; otherwise the list is
    // fetched again and the same attachment is looked up by id.
    const fresh = hasFreshDownloadUrl(listed)
      ? listed
      : (await refetch()).data?.attachments.find(({ id }) => id === listed.id);
    setOpeningId("");
    // Catches a failed refetch, a file that has since been removed, and a link that is stale even
    // after fetching.
    if (!fresh || !hasFreshDownloadUrl(fresh)) {
      const description = tDocuments("attachedDeliveryNoteUnavailable");
      return void toast.error(tDocuments("attachedDeliveryNoteFailed"), { description });
    }
    const { fileName, downloadUrl, kind } = fresh;
    // A file of the kind OTHER has no telling label, so its name becomes the title. The remaining
    // kinds show their label as title and the file name below it.
    const isOther = kind === OrderDocumentAttachmentKind.OTHER;
    setPreview({
      title: isOther ? fileName : t(kindKey(fresh)),
      subtitle: isOther ? undefined : fileName,
      fileName,
      kind: isImageAttachment(fresh) ? "image" : "pdf",
      sourceUrl: downloadUrl,
    });
  };

  return (
    <div className="flex flex-col items-start gap-2">
      {isLoading && group !== "others" && (
        <p role="status" className="flex items-center gap-2 text-trovela-grey">
          <Spinner className="size-4" />
          {t("loading")}
        </p>
      )}
      {hasFailed && group !== "others" && (
        <p role="alert" className="text-destructive">
          {tDocuments("attachedDocumentsLoadFailed")}
        </p>
      )}
      {shown.length > 0 && (
        <ul ref={nextFocusRef} className="w-full rounded-lg border [&>*+*]:border-t">
          {shown.map((attachment) => (
            <AttachmentRow
              key={attachment.id}
              attachment={attachment}
              kindLabel={isNotesOnly ? undefined : t(kindKey(attachment))}
              isOpening={openingId === attachment.id}
              disabled={openingId !== ""}
              onOpen={() => open(attachment)}
              onRemove={
                canEdit && isRemovableAttachment(attachment) ? () => remove.mutateAsync(attachment.id) : undefined
              }
              onRemoved={onChanged}
            />
          ))}
        </ul>
      )}
      {canEdit && !isLoading && !hasFailed && capacity > 0 && (
        <Button variant="outline" size="chat" onClick={() => setAdding(true)}>
          <Paperclip aria-hidden="true" />
          {t(isNotesOnly ? "addDeliveryNote" : "add")}
        </Button>
      )}
      <AddAttachmentsDialog
        open={isAdding}
        onOpenChange={setAdding}
        orderId={orderId}
        title={t(isNotesOnly ? "addDeliveryNote" : "addTitle")}
        kind={isNotesOnly ? "delivery_note" : "other"}
        capacity={capacity}
        onUpload={async (selection) => {
          // Awaited first, so that a failed upload rejects into the dialog, which reports it, and
          // neither callback runs.
          await add.mutateAsync(selection);
          onAdded?.();
          onChanged?.();
        }}
      />
      <DocumentPreview document={preview} onClose={() => setPreview(null)} />
    </div>
  );
}

type AttachmentRowProps = {
  attachment: OrderDocumentAttachment;
  kindLabel: string | undefined;
  isOpening: boolean;
  disabled: boolean;
  onOpen: () => void;
  /** Removes it; missing where it has to stay. */
  onRemove: (() => Promise<unknown>) | undefined;
  onRemoved: (() => void) | undefined;
};

/**
 * One file with its open button and, where `onRemove` is given, a remove button behind a
 * confirmation. Each row has its own question and busy state, so a removal in one row does not
 * block the others.
 */
function AttachmentRow({
  attachment,
  kindLabel,
  isOpening,
  disabled,
  onOpen,
  onRemove,
  onRemoved,
}: AttachmentRowProps) {
  const t = useTranslations("orderAttachments");
  const [isAsking, setAsking] = useState(false);
  const [busy, setBusy] = useState(false);
  const { fileName } = attachment;
  const Icon = isImageAttachment(attachment) ? Image : FileText;

  // Success is announced and `onRemoved` called only once the removal has resolved. An attachment
  // that is still in use gets its own message, as trying again would not help while that lasts.
  const remove = async () => {
    setBusy(true);
    try {
      await onRemove?.();
      toast.success(t("removed"));
      onRemoved?.();
    } catch (error) {
      toast.error(t(isAttachmentInUseError(error) ? "inUse" : "removeFailed"));
    } finally {
      // Runs after success and failure alike, so the confirmation closes either way and a failed
      // removal is started again from the row.
      setBusy(false);
      setAsking(false);
    }
  };

  return (
    <li className="flex items-center pe-1">
      <button
        type="button"
        disabled={disabled}
        onClick={onOpen}
        className="flex min-h-11 min-w-0 flex-1 items-center gap-2.5 rounded-lg px-3 py-2 text-start outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue enabled:hover:bg-trovela-surface"
      >
        {isOpening ? (
          <Spinner className="size-4 shrink-0" />
        ) : (
          <Icon aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
        )}
        <span className="min-w-0 flex-1 truncate font-medium">{fileName}</span>
        {kindLabel && <span className="shrink-0 text-trovela-grey text-xs">{kindLabel}</span>}
      </button>
      {onRemove && (
        <Button
          variant="ghost"
          size="icon"
          className="size-9 text-trovela-grey"
          aria-label={t("removeFile", { fileName })}
          onClick={() => setAsking(true)}
        >
          <X aria-hidden="true" className="size-4" />
        </Button>
      )}
      <ConfirmDialog
        open={isAsking}
        title={t("removeTitle", { fileName })}
        cancelLabel={t("cancel")}
        confirmLabel={t("remove")}
        isDestructive
        isPending={busy}
        onConfirm={remove}
        onClose={() => setAsking(false)}
      />
    </li>
  );
}
