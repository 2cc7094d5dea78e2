/*
 * Collects files in a dialog and hands them to the caller in one upload. The outer component owns
 * only the frame; the form inside holds the selection and is mounted while the dialog is open, so
 * each opening starts empty. Files are checked when they are added, and nothing leaves the form
 * before the upload button is pressed.
 */
import { useState } from "react";
import { useUnsavedChanges } from "#app/runtime/records";
import {
  AttachmentDropZone,
  addAttachmentFiles,
  ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT,
  type SelectedAttachment,
} from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogFooter, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";

type AddAttachmentsDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  orderId: string;
  title: string;
  /** "delivery_note" or "other". */
  kind: string;
  /** How many the order still takes. */
  capacity: number;
  /** Adds them to the order; it rejects when that failed. */
  onUpload: (selection: readonly SelectedAttachment[]) => Promise<unknown>;
};

/** Lets a user choose files and adds them to an order. */
export function AddAttachmentsDialog({ open, onOpenChange, title, ...form }: AddAttachmentsDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogTitle>{title}</DialogTitle>
        {/* What was chosen is forgotten with the dialog. */}
        {open && <AttachmentForm {...form} onDone={() => onOpenChange(false)} />}
      </DialogContent>
    </Dialog>
  );
}

type AttachmentFormProps = Pick<AddAttachmentsDialogProps, "orderId" | "kind" | "capacity" | "onUpload"> & {
  onDone: () => void;
};

function AttachmentForm({ orderId, kind, capacity, onUpload, onDone }: AttachmentFormProps) {
  const t = useTranslations("orderAttachments");
  const [selection, setSelection] = useState<SelectedAttachment[]>([]);
  const [busy, setBusy] = useState(false);
  // Chosen files count as unsaved work, and the second argument tells that they are being uploaded
  // right now.
  useUnsavedChanges(selection.length > 0, busy);

  const add = (files: readonly File[]) => {
    // The capacity is clamped because an order that already holds more than the maximum would give
    // a negative number.
    const result = addAttachmentFiles(selection, files, kind, Math.max(0, capacity));
    // A refusal leaves the earlier selection as it was. Otherwise the accepted files are kept, and
    // each rejected one gets its own message.
    if (result.refused) return void toast.error(t("maximum", { count: ORDER_DOCUMENT_ATTACHMENT_MAX_COUNT }));
    setSelection(result.selection);
    for (const { reason, fileName } of result.rejected) {
      toast.error(reason === "too_large" ? t("tooLarge", { fileName }) : t("unsupported"));
    }
  };

  // Closes the dialog only after the upload has resolved. When it rejects, the selection stays, so
  // the user can press the button again without choosing the files anew.
  const upload = async () => {
    setBusy(true);
    try {
      await onUpload(selection);
      toast.success(t("added", { count: selection.length }));
      onDone();
    } catch {
      toast.error(t("addFailed"));
    } finally {
      setBusy(false);
    }
  };

  return (
    <>
      <AttachmentDropZone
        inputId={`order-attachments-${orderId}`}
        items={selection}
        disabled={busy}
        onAdd={add}
        onRemove={(removed) => setSelection(selection.filter((_, index) => index !== removed))}
      />
      <DialogFooter>
        <Button size="sm" disabled={busy || selection.length === 0} onClick={upload}>
          {busy && <Spinner className="size-4" />}
          {t(busy ? "uploading" : "upload")}
        </Button>
      </DialogFooter>
    </>
  );
}
