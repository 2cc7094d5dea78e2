import { useSession } from "#app/runtime";
import { useIdentifierChanges } from "../data/use-identifier-changes";
import { ChangeEmailDialog } from "./change-email-dialog";
import { ChangePhoneDialog } from "./change-phone-dialog";

type ChangeIdentifierDialogProps = { identifier: "email" | "phone"; onClose: () => void };

/** The profile's dialog for an address or a number, for other pages that need one. Mount it only while it is open. */
export function ChangeIdentifierDialog({ identifier, onClose }: ChangeIdentifierDialogProps) {
  const changes = useIdentifierChanges(useSession().data?.user);
  const Dialog = identifier === "email" ? ChangeEmailDialog : ChangePhoneDialog;
  return <Dialog open onClose={onClose} {...changes} />;
}
