import { useState } from "react";
import { Dialog, DialogContent, type DialogContentProps } from "#ui/overlays";
import { hasChanges } from "./record-edit";

/** Whether the values of a form are others than those it began with. */
export function useIsChanged(values: object): boolean {
  const [began] = useState(values);
  return hasChanges(began, values);
}

type EditorDialogProps = DialogContentProps & {
  open: boolean;
  onClose: () => void;
  isSaving?: boolean;
  /** Something has been typed that is not stored. A form inside says so itself, with `useUnsavedChanges`. */
  isChanged?: boolean;
};

/** A dialog with a form. `DialogClose` makes a button that asks before changes go. */
export function EditorDialog({ open, onClose, isSaving = false, isChanged = false, ...content }: EditorDialogProps) {
  return (
    <Dialog open={open} onOpenChange={(next) => next || onClose()} isChanged={isChanged} isSaving={isSaving}>
      <DialogContent showCloseButton={!isSaving} {...content} />
    </Dialog>
  );
}
