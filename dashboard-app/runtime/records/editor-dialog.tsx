import { createContext, useCallback, useContext, useLayoutEffect, useState } from "react";
import { Dialog, DialogContent, type DialogContentProps } from "#ui/overlays";
import { hasChanges } from "./record-edit";
import { type LeaveGuard, useLeaveGuard } from "./use-leave-guard";

type BeginChange = () => () => void;

/** For the forms inside of what `useFrameGuard` guards. */
export const UnsavedChangesContext = createContext<BeginChange | null>(null);

/** Tells what stands around a form whether something has been typed that is not stored. */
export function useUnsavedChanges(isChanged: boolean): void {
  const begin = useContext(UnsavedChangesContext);
  useLayoutEffect(() => (isChanged ? begin?.() : undefined), [begin, isChanged]);
}

/** Whether the values of a form are others than those it began with. */
export function useIsChanged(values: object): boolean {
  const [began] = useState(values);
  return hasChanges(began, values);
}

/** The guard of a frame whose forms say themselves that they have changes. `onChange` goes into their context. */
export function useFrameGuard(
  isOpen: boolean,
  onClose: () => void,
  isChanged = false,
): LeaveGuard & { onChange: BeginChange } {
  const [count, setCount] = useState(0);
  const onChange = useCallback(() => {
    setCount((known) => known + 1);
    return () => setCount((known) => known - 1);
  }, []);
  return { ...useLeaveGuard(isOpen && (isChanged || count > 0), onClose), onChange };
}

type EditorDialogProps = DialogContentProps & {
  open: boolean;
  onClose: () => void;
  isSaving?: boolean;
  /** Something has been typed that is not stored. A form inside may say so itself, with `useUnsavedChanges`. */
  isChanged?: boolean;
};

/** A dialog with a form. It does not close over changes without asking; `DialogClose` makes a button that asks too. */
export function EditorDialog({
  open,
  onClose,
  isSaving = false,
  isChanged = false,
  children,
  ...content
}: EditorDialogProps) {
  const guard = useFrameGuard(open, onClose, isChanged);
  return (
    <Dialog open={open} onOpenChange={(next) => next || isSaving || guard.requestClose()}>
      <DialogContent showCloseButton={!isSaving} {...content}>
        <UnsavedChangesContext value={guard.onChange}>{children}</UnsavedChangesContext>
        {guard.question}
      </DialogContent>
    </Dialog>
  );
}
