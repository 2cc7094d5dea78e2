/*
 * Asks for confirmation before an organization is deleted, closed or put up for closure, and says
 * which of these will happen. The hook supplies the plan, the mode and the confirming call; the
 * dialog turns them into a text and a button label and collects the typed name. If the preview
 * fails to load, a retry takes the place of the text. While the deletion runs, input and buttons
 * are locked and the dialog can't be dismissed.
 */
import { useState } from "react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useTranslations } from "#ui/environment";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { useBlockerText, useHoldsText } from "../data/use-blocker-text";
import { useDeleteOrganization } from "../data/use-delete-organization";

type DeleteOrganizationDialogProps = {
  organization: { id: string; name: string; slug: string };
  isOwner: boolean;
  open: boolean;
  onClose: () => void;
};

/**
 * The button's label for each mode. A blocked organization keeps the wording for deletion, as the
 * text above it already gives the reason.
 */
const CONFIRM_TEXTS = {
  delete: "confirmDelete",
  close_retained: "confirmClose",
  request_manual_closure: "confirmRequest",
  blocked: "confirmDelete",
} as const;

/** Says what becomes of the organization, and has its short name typed before anything happens. */
export function DeleteOrganizationDialog({ organization, isOwner, open, onClose }: DeleteOrganizationDialogProps) {
  const t = useTranslations("settingsPage.organization");
  const holds = useHoldsText();
  const blockerText = useBlockerText();
  // Lives here and not in the form, so that it can be cleared when the hook has finished.
  const [typed, setTyped] = useState("");
  // Empties the field before closing: the component can stay mounted while closed, and the name
  // would otherwise still stand there at the next opening.
  const done = () => {
    setTyped("");
    onClose();
  };
  // The open flag goes in as well, so the hook knows whether the dialog is showing.
  const { preview, plan, mode, confirm, isDeleting } = useDeleteOrganization(organization, open, done);
  const hasFailed = hasFailedToLoad(preview);

  // The order counts. Somebody who isn't the owner reads that first, whatever the plan says, and
  // the mode is looked at only once there is a plan. What is left after the three modes is a
  // blocked organization.
  function outcome(): string {
    if (!isOwner) return t("delete.ownerRequired");
    if (!plan) return t("deleteDialog.loading");
    if (mode === "delete") return t("deleteDialog.delete");
    // Both kinds of closure name what holds the organization back, put into words from the plan's
    // hold codes.
    if (mode === "close_retained") return t("deleteDialog.closeRetained", { holds: holds(plan.holdCodes) });
    if (mode === "request_manual_closure") return t("deleteDialog.requestClosure", { holds: holds(plan.holdCodes) });
    // A plan may be blocked without giving a blocker; a general text then stands in.
    return plan.blocker ? blockerText(plan.blocker) : t("deleteDialog.blockedOther");
  }

  return (
    <AlertDialog open={open} onOpenChange={(next) => next || isDeleting || onClose()}>
      <AlertDialogContent>
        <form
          noValidate
          className="contents"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // The form compares nothing itself: the text goes on as typed, together with the
            // ownership, and the button is locked only while deleting.
            confirm(typed, isOwner);
          }}
        >
          <AlertDialogHeader>
            <AlertDialogTitle>{t("deleteDialog.title", { organization: organization.name })}</AlertDialogTitle>
            {!hasFailed && <AlertDialogDescription>{outcome()}</AlertDialogDescription>}
          </AlertDialogHeader>
          {hasFailed && <LoadFailure inline message={t("toast.deleteReviewError")} onRetry={preview.refetch} />}
          <StandardInput
            size="sm"
            autoComplete="off"
            spellCheck={false}
            label={t("deleteDialog.confirmLabel", { slug: organization.slug })}
            value={typed}
            disabled={isDeleting}
            onChange={({ target }) => setTyped(target.value)}
          />
          <AlertDialogFooter>
            <AlertDialogCancel type="button" disabled={isDeleting} className="h-11 text-sm">
              {t("deleteDialog.cancel")}
            </AlertDialogCancel>
            <Button type="submit" variant="destructive" size="sm" className="px-4" disabled={isDeleting}>
              {isDeleting && <Spinner className="size-4" />}
              {t(`deleteDialog.${CONFIRM_TEXTS[mode]}`)}
            </Button>
          </AlertDialogFooter>
        </form>
      </AlertDialogContent>
    </AlertDialog>
  );
}
