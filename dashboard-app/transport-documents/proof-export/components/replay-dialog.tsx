/*
 * Shows a dialog in which a user picks a time span, a limit and event ids, and queues the matching
 * proofs of one destination for another delivery. What is typed stays as plain text in one state
 * object; podReplayRequest turns it into the request when the form is submitted. From there
 * useChange runs replayPodEvents, and its pending and error states lock the fields, show the
 * spinner and show the failure text. A success reports the queued count and closes the dialog,
 * while a failure leaves it open with the input kept.
 */
import { type FormEvent, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { EditorDialog, useIsChanged } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { DateTimeField, StandardTextarea } from "#ui/fields";
import { Button, Input, Spinner } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { replayPodEvents } from "../data/pod-destinations";
import type { PodDestination } from "../rules/destination";
import { isReplayLimit, podReplayRequest } from "../rules/replay";

/**
 * Also gives the form its type: change takes a Partial of this shape, so a new field has to be
 * added here first.
 */
const EMPTY = { from: "", to: "", limit: "", eventIds: "" };

/** Sends proofs once more to one destination. */
export function ReplayDialog({ destination, onClose }: { destination: PodDestination; onClose: () => void }) {
  const t = useTranslations("podDestinations");
  const [form, setForm] = useState(EMPTY);
  // Merges into the latest state, not into the form of this render, so two changes made before the
  // next render both survive. It builds a new object, which also leaves the shared EMPTY
  // untouched.
  const change = (changes: Partial<typeof EMPTY>) => setForm((known) => ({ ...known, ...changes }));
  // Worked out anew in each render, so the error text under the field appears and goes while the
  // user types.
  const isLimitWrong = !isReplayLimit(form.limit);
  const isChanged = useIsChanged(form);
  const replay = useChange({
    send: replayPodEvents,
    // Nothing shows what was queued.
    ifUnanswered: "again",
    // Runs once the answer has arrived; the count comes from the server, not from the number of
    // ids typed.
    onSuccess({ queued }) {
      toast.success(t("replay.done", { count: queued }));
      onClose();
    },
  });

  function submit(event: FormEvent) {
    event.preventDefault();
    // React lets a submit event rise through the component tree even out of a portal, so without
    // this a form around the dialog would be submitted as well.
    event.stopPropagation();
    // The submit button stays enabled while the limit is wrong, so this check is what keeps such a
    // request from being sent.
    if (!isLimitWrong) replay.mutate({ id: destination.id, replay: podReplayRequest(form) });
  }

  return (
    <EditorDialog open onClose={onClose} isChanged={isChanged} isSaving={replay.isPending} className="max-w-lg">
      <DialogHeader>
        <DialogTitle>{t("replay.title")}</DialogTitle>
        <DialogDescription>{t("replay.text")}</DialogDescription>
      </DialogHeader>
      <form noValidate onSubmit={submit} className="flex flex-col gap-4">
        {(["from", "to"] as const).map((end) => (
          <div key={end} className="flex flex-col gap-1.5">
            <span aria-hidden="true" className="font-medium text-label">
              {t(`replay.${end}`)}
            </span>
            <DateTimeField
              size="sm"
              label={t(`replay.${end}`)}
              value={form[end]}
              disabled={replay.isPending}
              onChange={(time) => change({ [end]: time })}
            />
          </div>
        ))}
        <Input
          size="sm"
          inputMode="numeric"
          label={t("replay.limit")}
          errorText={isLimitWrong ? t("replay.limitInvalid") : undefined}
          disabled={replay.isPending}
          value={form.limit}
          onChange={({ target }) => change({ limit: target.value })}
        />
        <StandardTextarea
          label={t("replay.eventIds")}
          minRows={3}
          disabled={replay.isPending}
          value={form.eventIds}
          onChange={({ target }) => change({ eventIds: target.value })}
        />
        {replay.isError && (
          <p role="alert" className="text-destructive text-sm">
            {t("editor.failed")}
          </p>
        )}
        <DialogFooter>
          <DialogClose render={<Button variant="secondary" size="sm" className="px-4" disabled={replay.isPending} />}>
            {t("editor.cancel")}
          </DialogClose>
          <Button type="submit" size="sm" className="px-4" disabled={replay.isPending}>
            {replay.isPending && <Spinner className="size-4" />}
            {t("replay.run")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}
