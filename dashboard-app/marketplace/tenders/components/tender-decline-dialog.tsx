import { useId, useState } from "react";
import { EditorDialog } from "#app/runtime/records";
import { TenderInvitationStatus } from "#sdk/gen/orders/v1/tender_pb";
import { useTranslations } from "#ui/environment";
import { Button, Label, Spinner, Textarea } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import type { TenderActionRunner } from "../data/use-tender-action";
import type { TenderActions } from "../data/use-tender-invitation";
import { TenderFailureText } from "./tender-failure-text";

const MAX_REASON_LENGTH = 500;

type TenderDeclineDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  client: TenderActions | undefined;
  action: TenderActionRunner;
};

/** Says no to a tender for good. */
export function TenderDeclineDialog({ open, onOpenChange, client, action }: TenderDeclineDialogProps) {
  const t = useTranslations("tenders.invitation.decline");
  const id = useId();
  const [reason, setReason] = useState("");
  const isBusy = action.pending !== undefined;

  function close(): void {
    setReason("");
    onOpenChange(false);
  }

  async function decline(): Promise<void> {
    if (!client) return;
    const said = reason.trim();
    const done = await action.run(
      "decline",
      said,
      (actionId) => client.decline(actionId, said),
      ({ ownStatus }) => ownStatus === TenderInvitationStatus.DECLINED,
    );
    if (done) close();
  }

  return (
    <EditorDialog open={open} onClose={close} isSaving={isBusy} isChanged={reason !== ""} className="max-w-md">
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>{t("description")}</DialogDescription>
      </DialogHeader>
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={id}>{t("reason")}</Label>
        <Textarea
          id={id}
          rows={3}
          maxLength={MAX_REASON_LENGTH}
          className="min-h-20 text-sm"
          value={reason}
          disabled={isBusy}
          onChange={({ target }) => setReason(target.value)}
        />
        <TenderFailureText failure={action.failure} kinds={["decline"]} />
      </div>
      <DialogFooter>
        <DialogClose render={<Button variant="outline" size="sm" disabled={isBusy} />}>{t("cancel")}</DialogClose>
        <Button variant="destructive" size="sm" className="px-4" disabled={isBusy} onClick={decline}>
          {action.pending === "decline" && <Spinner />}
          {t("confirm")}
        </Button>
      </DialogFooter>
    </EditorDialog>
  );
}
