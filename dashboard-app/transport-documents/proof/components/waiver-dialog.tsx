/*
 * Asks for a reason and a note before a checkpoint is waived, then hands both to the caller's
 * `onWaive`. The dialog is open exactly while `target` is set, so closing means calling
 * `onOpenChange(false)` and the caller clearing the target. The form inside holds the input,
 * blocks itself while the request runs, closes on success and stays open with a message on
 * failure.
 */
import { useState } from "react";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { type ProofOfDeliveryCheckpointKind, ProofOfDeliveryWaiverReason } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { isValidWaiverInput, type WaiverFailure } from "../rules/waiver";
import { ProofOfDeliveryWaiverReasonFields } from "./waiver-reason-fields";

export type PodWaiveTarget = {
  checkpoint: ProofOfDeliveryCheckpointKind;
  waypointId: string;
  waypointIndex: number;
  title: string;
};

/**
 * An expected refusal resolves with `ok: false` and its failure; a rejected promise is shown as a
 * general error.
 */
export type WaiveCheckpoint = (
  waiver: Omit<PodWaiveTarget, "title"> & { reason: ProofOfDeliveryWaiverReason; note: string },
) => Promise<{ ok: true } | { ok: false; failure: WaiverFailure }>;

type ProofOfDeliveryWaiverDialogProps = {
  target: PodWaiveTarget | undefined;
  onWaive: WaiveCheckpoint;
  onOpenChange: (open: boolean) => void;
};

/** Lets a stop pass without its proof, for a reason. */
export function ProofOfDeliveryWaiverDialog({ target, onWaive, onOpenChange }: ProofOfDeliveryWaiverDialogProps) {
  // What it is about stays readable while it closes.
  const [shown, setShown] = useState(target);
  // Setting state while rendering makes React render again at once with the new target. The
  // comparison stops the repetition, and an undefined target leaves the last one in place for the
  // closing dialog.
  if (target && target !== shown) setShown(target);
  return (
    <EditorDialog open={target !== undefined} onClose={() => onOpenChange(false)}>
      {shown && <WaiverForm target={shown} onWaive={onWaive} onClose={() => onOpenChange(false)} />}
    </EditorDialog>
  );
}

type WaiverFormProps = {
  target: PodWaiveTarget;
  onWaive: WaiveCheckpoint;
  onClose: () => void;
};

function WaiverForm({ target, onWaive, onClose }: WaiverFormProps) {
  const t = useTranslations("orderSheet.proofOfDelivery.waiver");
  const [reason, setReason] = useState(ProofOfDeliveryWaiverReason.UNSPECIFIED);
  const [note, setNote] = useState("");
  const [isBusy, setBusy] = useState(false);
  const [failure, setFailure] = useState<WaiverFailure>();
  useUnsavedChanges(useIsChanged({ reason, note }), isBusy);

  const confirm = async () => {
    setBusy(true);
    // Takes away the message of an earlier attempt while the new one runs.
    setFailure(undefined);
    // The title is only for display and not part of a waiver, so it is split off before the rest
    // is passed on.
    const { title: _, ...stop } = target;
    // Turning a rejection into an ordinary outcome lets the lines below run either way; otherwise
    // the form would stay busy.
    const outcome = await onWaive({ ...stop, reason, note: note.trim() }).catch(
      () => ({ ok: false, failure: "failed" }) as const,
    );
    setBusy(false);
    if (outcome.ok) onClose();
    else setFailure(outcome.failure);
  };

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        // Repeats the conditions of the submit button, so a submit that arrives during a running
        // request does not send the waiver again.
        if (isValidWaiverInput(reason, note) && !isBusy) confirm();
      }}
    >
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>
          <span className="font-medium text-trovela-navy">{target.title}.</span> {t("consequence")}
        </DialogDescription>
      </DialogHeader>
      <ProofOfDeliveryWaiverReasonFields
        reason={reason}
        onReasonChange={setReason}
        note={note}
        onNoteChange={setNote}
        disabled={isBusy}
      />
      {failure && (
        <p role="alert" className="text-destructive text-sm">
          {t(failure === "not_waivable" ? "notWaivable" : "error")}
        </p>
      )}
      <DialogFooter>
        <DialogClose render={<Button variant="secondary" size="sm" disabled={isBusy} />}>{t("cancel")}</DialogClose>
        <Button type="submit" size="sm" disabled={isBusy || !isValidWaiverInput(reason, note)}>
          {isBusy && <Spinner className="size-4" />}
          {t("confirm")}
        </Button>
      </DialogFooter>
    </form>
  );
}
