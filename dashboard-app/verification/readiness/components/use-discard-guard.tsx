import { useState } from "react";
import { DiscardChangesDialog } from "./discard-changes-dialog";

/** Closes a form, once its changes may go. The dialog that asks has to be shown somewhere. */
export function useDiscardGuard(isDirty: boolean, onClose: () => void) {
  const [isAsking, setAsking] = useState(false);
  return {
    requestClose: () => (isDirty ? setAsking(true) : onClose()),
    dialog: (
      <DiscardChangesDialog
        open={isAsking}
        onKeepEditing={() => setAsking(false)}
        onDiscard={() => {
          setAsking(false);
          onClose();
        }}
      />
    ),
  };
}
