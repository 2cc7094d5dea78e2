/*
 * Asks for a reason and then cancels the given tour, from a trigger button that carries its own
 * dialog. The open flag and the typed reason live here, while the tour itself belongs to the
 * parent, which gets the cancelled version through onTourChange. Submitting the form runs
 * cancel(), which closes the dialog on success and leaves it open on failure.
 */
import { useState } from "react";
import { useTourDraftActions, useTourPlannerErrorToast } from "#app/tours";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { Button, Input } from "#ui/foundation";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from "#ui/overlays";
import { toast } from "#ui/toast";

type CancelTourDialogProps = { tour: Tour; onTourChange: (tour: Tour) => void };

/** Calls a tour off. Somebody else may ask why, so it wants a reason. */
export function CancelTourDialog({ tour, onTourChange }: CancelTourDialogProps) {
  const t = useTranslations("tourSheet");
  const { cancelTourPlan, isCancelling } = useTourDraftActions();
  const showFailure = useTourPlannerErrorToast();
  const [isOpen, setOpen] = useState(false);
  // Blank text counts as no reason: "  " trims to "", so the confirm button stays disabled and the
  // dialog does not count as changed. The trimmed form serves these checks alone; what is sent is
  // the text as typed.
  const [reason, setReason] = useState("");

  async function cancel(): Promise<void> {
    try {
      // The parent gets the returned tour before the dialog closes. If the call rejects, none of
      // the three steps runs, so the dialog stays open with the reason still in the field for
      // another try.
      onTourChange(await cancelTourPlan(tour, reason));
      setOpen(false);
      toast.success(t("cancel.done"));
    } catch (error) {
      showFailure(error);
    }
  }
  // The reason is emptied once the closing has completed, not when it begins, so the text does not
  // vanish from a dialog that is still visible. The next opening then starts with an empty field.
  return (
    <Dialog
      open={isOpen}
      onOpenChange={setOpen}
      onOpenChangeComplete={(next) => next || setReason("")}
      isChanged={reason.trim() !== ""}
      isSaving={isCancelling}
    >
      <DialogTrigger render={<Button variant="ghost" size="chat" className="ms-auto h-10 text-destructive" />}>
        {t("actions.cancel")}
      </DialogTrigger>
      <DialogContent>
        <form
          className="flex flex-col gap-4"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault();
            // Not awaited: cancel() catches a failed call itself and shows it.
            cancel();
          }}
        >
          <DialogHeader>
            <DialogTitle>{t("cancel.title")}</DialogTitle>
            <DialogDescription>{t("cancel.description")}</DialogDescription>
          </DialogHeader>
          <Input
            label={t("cancel.reason")}
            size="sm"
            value={reason}
            onChange={({ target }) => setReason(target.value)}
          />
          <DialogFooter>
            <DialogClose render={<Button variant="outline" size="sm" disabled={isCancelling} />}>
              {t("cancel.keep")}
            </DialogClose>
            <Button type="submit" variant="destructive" size="sm" disabled={isCancelling || !reason.trim()}>
              {t("cancel.confirm")}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
