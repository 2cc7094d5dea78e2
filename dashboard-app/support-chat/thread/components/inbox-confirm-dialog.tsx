/*
 * Asks for confirmation in an alert dialog whose code is loaded late. The caller holds both the
 * open flag and the pending flag, and this component only passes on what the user wants.
 */
import { Button, Spinner, useLateCode } from "#ui/foundation";
import { loadAlertDialog } from "#ui/overlays";

export type InboxConfirmDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  description: string;
  confirmLabel: string;
  cancelLabel: string;
  pending?: boolean;
  /**
   * Does not close the dialog. It stays until the caller sets open to false, which leaves room for
   * the spinner while the action runs.
   */
  onConfirm: () => void;
};

/** Asks before something is deleted or left. */
export function InboxConfirmDialog({
  open,
  onOpenChange,
  title,
  description,
  confirmLabel,
  cancelLabel,
  pending = false,
  onConfirm,
}: InboxConfirmDialogProps) {
  const late = useLateCode(loadAlertDialog, open || undefined);
  // Until the code has arrived nothing is rendered, even if open is already true.
  if (!late) return null;
  const { AlertDialog, AlertDialogContent, AlertDialogDescription, AlertDialogFooter, AlertDialogTitle } = late;
  // While pending, a wish to close, as with Escape, is dropped so that the dialog outlasts the
  // running action. With pending true and isOpen false the caller hears nothing.
  return (
    <AlertDialog open={open} onOpenChange={(isOpen) => (isOpen || !pending) && onOpenChange(isOpen)}>
      <AlertDialogContent className="max-w-md">
        <AlertDialogTitle>{title}</AlertDialogTitle>
        <AlertDialogDescription>{description}</AlertDialogDescription>
        <AlertDialogFooter>
          <Button variant="outline" size="sm" disabled={pending} onClick={() => onOpenChange(false)}>
            {cancelLabel}
          </Button>
          <Button variant="destructive" size="sm" disabled={pending} onClick={onConfirm}>
            {pending && <Spinner className="size-4" />}
            {confirmLabel}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
