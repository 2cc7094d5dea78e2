/*
 * Asks for an optional reason before an offered order is declined. The typed text lives here,
 * while the caller decides whether the dialog is open, sends the answer and reports progress
 * through isDeclining.
 */
import { useId, useState } from "react";
import { EditorDialog } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, Label, Spinner, Textarea } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";

/**
 * The browser counts UTF-16 units against this limit, so an emoji that takes two of them uses up
 * two.
 */
const MAX_REASON_LENGTH = 500;

type PartnerOfferDeclineDialogProps = {
  open: boolean;
  contractorName: string;
  /**
   * While true, it locks the text field and both buttons, so the reason can't change or be sent
   * twice during the request.
   */
  isDeclining: boolean;
  onDecline: (reason: string) => void;
  onClose: () => void;
};

/** Leaves another fleet's order, and says why if there is something to say. */
export function PartnerOfferDeclineDialog(props: PartnerOfferDeclineDialogProps) {
  const { open, contractorName, isDeclining, onDecline, onClose } = props;
  const t = useTranslations("carrierEngagement");
  const id = useId();
  const [reason, setReason] = useState("");

  // Clears the text before telling the caller. The component can stay mounted while closed, and
  // its state would otherwise reappear at the next opening.
  function close(): void {
    setReason("");
    onClose();
  }

  // A single space already counts as a change, because the text is compared untrimmed. The reason
  // is handed over just as typed, and may be empty.
  return (
    <EditorDialog open={open} onClose={close} isSaving={isDeclining} isChanged={reason !== ""} className="max-w-md">
      <DialogHeader>
        <DialogTitle>{t("decline")}</DialogTitle>
        {contractorName && <DialogDescription>{t("from", { name: contractorName })}</DialogDescription>}
      </DialogHeader>
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={id}>{t("declineReason")}</Label>
        <Textarea
          id={id}
          rows={3}
          maxLength={MAX_REASON_LENGTH}
          className="min-h-20 text-sm"
          value={reason}
          disabled={isDeclining}
          onChange={({ target }) => setReason(target.value)}
        />
      </div>
      <DialogFooter>
        <DialogClose render={<Button variant="outline" size="sm" disabled={isDeclining} />}>{t("cancel")}</DialogClose>
        <Button
          variant="destructive"
          size="sm"
          className="px-4"
          disabled={isDeclining}
          onClick={() => onDecline(reason)}
        >
          {isDeclining && <Spinner />}
          {t("decline")}
        </Button>
      </DialogFooter>
    </EditorDialog>
  );
}
