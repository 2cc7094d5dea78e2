import { type LeaveGuard, useLeaveGuard } from "#app/runtime/records";
import { DiscardChangesDialog } from "./discard-changes-dialog";

/** Closes a form of the fleet's application, once its changes may go. */
export const useDiscardGuard = (isDirty: boolean, onClose: () => void): LeaveGuard =>
  useLeaveGuard(isDirty, onClose, DiscardChangesDialog);
