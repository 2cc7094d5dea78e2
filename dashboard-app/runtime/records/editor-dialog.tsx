import { createContext, useContext, useLayoutEffect, useState } from "react";
import { Dialog, DialogContent, type DialogContentProps } from "#ui/overlays";
import { useLeaveGuard } from "./use-leave-guard";

/** For what asks before it closes: hears whether the form inside has unsaved changes. */
export const UnsavedChangesContext = createContext<((isChanged: boolean) => void) | null>(null);

type EditorDialogProps = DialogContentProps & {
  open: boolean;
  onClose: () => void;
  /** Something has been typed that is not stored. A form inside may say so itself, with `useUnsavedChanges`. */
  isChanged?: boolean;
  isSaving?: boolean;
};

/** A dialog with a form. It does not close over changes without asking; `DialogClose` makes a button that asks too. */
export function EditorDialog({
  open,
  onClose,
  isChanged = false,
  isSaving = false,
  children,
  ...content
}: EditorDialogProps) {
  const [hasChanges, setHasChanges] = useState(false);
  const guard = useLeaveGuard(open && (isChanged || hasChanges), onClose);
  return (
    <Dialog open={open} onOpenChange={(next) => next || isSaving || guard.requestClose()}>
      <DialogContent showCloseButton={!isSaving} {...content}>
        <UnsavedChangesContext value={setHasChanges}>{children}</UnsavedChangesContext>
        {guard.question}
      </DialogContent>
    </Dialog>
  );
}

/** Tells whatever shows this form whether something has been typed that is not stored. */
export function useUnsavedChanges(isChanged: boolean): void {
  const report = useContext(UnsavedChangesContext);
  useLayoutEffect(() => {
    report?.(isChanged);
    return () => report?.(false);
  }, [report, isChanged]);
}
