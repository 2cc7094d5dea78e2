import type { ReactNode } from "react";
import { Button, Spinner, useLateCode } from "#ui/foundation";
import { loadAlertDialog } from "./late-overlays";

type ConfirmDialogProps = {
  open: boolean;
  title: string;
  description?: ReactNode;
  cancelLabel: string;
  confirmLabel: string;
  /** For what cannot be taken back. */
  isDestructive?: boolean;
  /** The answer is being carried out; the question stays until that is done. */
  isPending?: boolean;
  /** Why that failed. */
  error?: string | false | undefined;
  onConfirm: () => void;
  onClose: () => void;
};

/** Asks before something happens. Whoever asks closes it after a yes: at once, or when the thing is done. */
export function ConfirmDialog({
  open,
  title,
  description,
  cancelLabel,
  confirmLabel,
  isDestructive = false,
  isPending = false,
  error,
  onConfirm,
  onClose,
}: ConfirmDialogProps) {
  const late = useLateCode(loadAlertDialog, open || undefined);
  if (!late) return null;
  return (
    <late.AlertDialog open={open} onOpenChange={(isOpen) => isOpen || isPending || onClose()}>
      <late.AlertDialogContent>
        <late.AlertDialogHeader>
          <late.AlertDialogTitle className="break-words">{title}</late.AlertDialogTitle>
          {description && <late.AlertDialogDescription render={<div />}>{description}</late.AlertDialogDescription>}
        </late.AlertDialogHeader>
        {error && (
          <p role="alert" className="text-destructive text-sm">
            {error}
          </p>
        )}
        <late.AlertDialogFooter>
          <Button variant="outline" size="sm" className="px-4" disabled={isPending} onClick={onClose}>
            {cancelLabel}
          </Button>
          <Button
            variant={isDestructive ? "destructive" : "default"}
            size="sm"
            className="px-4"
            disabled={isPending}
            onClick={onConfirm}
          >
            {isPending && <Spinner />}
            {confirmLabel}
          </Button>
        </late.AlertDialogFooter>
      </late.AlertDialogContent>
    </late.AlertDialog>
  );
}
