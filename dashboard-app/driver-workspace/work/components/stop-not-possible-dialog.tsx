/*
 * Collects a reason, a note and photos for a stop that cannot be done, and passes them to the
 * caller as one report. The dialog is only the frame; ReportForm holds the draft, works out on
 * each render what is still missing, and names it after the first attempt to submit. The chosen
 * reason decides whether a note or a photo is required. The draft is cleared only when the caller
 * answers that the report was taken, so a failed attempt can be repeated as it stands.
 */
import { Camera, X } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import {
  isOtherFailureReason,
  isRecipientFailureReason,
  STOP_FAILURE_REASON_KEYS,
  stopFailureReasonsFor,
} from "#app/tours";
import { useFileChooser } from "#app/transport-documents/proof";
import type { StopActivity } from "#sdk/gen/orders/v1/order_pb";
import { StopFailureReason } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioGroupItem } from "#ui/fields";
import { Button, Label, Spinner, Textarea } from "#ui/foundation";
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import type { StopNotPossibleReport } from "../data/use-driver-execution";

/**
 * Applied by the text field to what is typed, before the spaces at both ends are trimmed.
 */
const MAX_NOTE_LENGTH = 500;

type StopNotPossibleDialogProps = {
  open: boolean;
  /**
   * Decides which reasons the form offers.
   */
  activity: StopActivity;
  busy: boolean;
  error: string;
  onClose: () => void;
  /** Whether the report was taken. */
  onSubmit: (report: StopNotPossibleReport) => Promise<boolean>;
};

/** Tells the dispatcher that a stop cannot be done, and why. */
export function StopNotPossibleDialog({ open, busy, onClose, ...form }: StopNotPossibleDialogProps) {
  const t = useTranslations("fleetDriver.execution.notPossible");
  return (
    <EditorDialog open={open} onClose={onClose} isSaving={busy}>
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>{t("hint")}</DialogDescription>
      </DialogHeader>
      <ReportForm {...form} busy={busy} onClose={onClose} />
    </EditorDialog>
  );
}

/**
 * The names are also translation keys and go to t() unchanged.
 */
type Missing = "reasonRequired" | "noteRequired" | "photoRequired";

/**
 * Stays in place on failure: the error comes in as a prop and is shown above the buttons, next to
 * the untouched draft.
 */
function ReportForm({ activity, busy, error, onClose, onSubmit }: Omit<StopNotPossibleDialogProps, "open">) {
  const t = useTranslations("fleetDriver.execution.notPossible");
  const tExecution = useTranslations("orderExecution");
  const id = useId();
  // UNSPECIFIED stands for "nothing chosen yet". The radio group works with strings, so the value
  // is turned into a string for it and back into a number on a change.
  const [reason, setReason] = useState(StopFailureReason.UNSPECIFIED);
  const [typed, setTyped] = useState("");
  const [photos, setPhotos] = useState<File[]>([]);
  // Only the content of the draft counts as unsaved. A mere attempt to submit, kept in hasTried,
  // does not.
  useUnsavedChanges(useIsChanged({ reason, typed, photos }));
  const [hasTried, setTried] = useState(false);
  // A note of nothing but spaces becomes empty and so does not satisfy a reason that requires one.
  const note = typed.trim();
  // On phones, capture asks for the rear camera.
  const chooser = useFileChooser({
    accept: "image/*",
    capture: "environment",
    // New photos are added to those listed: with two there and one chosen, three remain. The
    // updater form reads the current list, not the one from the render in which the chooser was
    // set up.
    onFiles: (chosen) => setPhotos((listed) => [...listed, ...chosen]),
  });

  // The order is the order of the messages, since only the first gap is named. With no reason
  // chosen that is "reasonRequired"; a reason of the "other" kind without a note gives
  // "noteRequired".
  const checks: [boolean, Missing][] = [
    [reason === StopFailureReason.UNSPECIFIED, "reasonRequired"],
    [isOtherFailureReason(reason) && !note, "noteRequired"],
    [isRecipientFailureReason(reason) && photos.length === 0, "photoRequired"],
  ];
  const missing = checks.find(([isMissing]) => isMissing)?.[1];
  // Shows a message only after the first attempt, and only at the field that it concerns. As
  // missing is worked out anew on each render, filling the gap removes the message or moves it to
  // the next one.
  const problem = (name: Missing): ReactNode =>
    hasTried &&
    missing === name && (
      <p role="alert" className="text-destructive">
        {t(name)}
      </p>
    );

  const submit = async () => {
    // Set before the check, because an attempt that is refused here is what makes the messages
    // appear.
    setTried(true);
    // The tests run from left to right, so onSubmit is called only for a complete report and while
    // no other is being saved. A false answer leaves the draft as it is.
    if (missing || busy || !(await onSubmit({ reason, note, photos }))) return;
    // Empties the form for a next report. hasTried has to go back as well, or the empty form would
    // at once complain about the missing reason.
    setReason(StopFailureReason.UNSPECIFIED);
    setTyped("");
    setPhotos([]);
    setTried(false);
  };

  // The headings for photo and note switch between required and optional by the same tests as the
  // checks above, so a change to one needs the other. Photos are removed by position, so of two
  // entries with the same file only the one clicked goes.
  return (
    <form
      className="flex flex-col gap-4 text-sm"
      onSubmit={(event) => {
        // Keeps the browser from sending the form itself, which would reload the page.
        event.preventDefault();
        submit();
      }}
    >
      <div className="flex flex-col gap-2">
        <h3 id={id} className="font-medium">
          {t("reasonLabel")}
        </h3>
        <RadioGroup
          aria-labelledby={id}
          disabled={busy}
          value={String(reason)}
          onValueChange={(value) => setReason(Number(value))}
          className="gap-0 rounded-lg border [&>*+*]:border-t"
        >
          {stopFailureReasonsFor(activity).map((offered) => (
            <Label key={offered} className="flex min-h-10 items-center gap-3 px-3 text-sm">
              <RadioGroupItem value={String(offered)} />
              {t(`reasons.${STOP_FAILURE_REASON_KEYS[offered]}`)}
            </Label>
          ))}
        </RadioGroup>
        {problem("reasonRequired")}
      </div>
      <div className="flex flex-col items-start gap-2">
        <h3 className="font-medium">{t(isRecipientFailureReason(reason) ? "photo" : "photoOptional")}</h3>
        {photos.length > 0 && (
          <ul className="w-full rounded-lg border [&>*+*]:border-t">
            {photos.map((photo, position) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be chosen twice.
              <li key={`${position} ${photo.name}`} className="flex items-center gap-2 py-1 ps-3 pe-1">
                <span className="min-w-0 flex-1 truncate">{photo.name}</span>
                <button
                  type="button"
                  aria-label={t("removePhoto", { name: photo.name })}
                  disabled={busy}
                  onClick={() => setPhotos(photos.filter((_, other) => other !== position))}
                  className="flex size-8 items-center justify-center rounded-full text-trovela-grey outline-none enabled:hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
                >
                  <X aria-hidden="true" className="size-4" />
                </button>
              </li>
            ))}
          </ul>
        )}
        <Button variant="outline" size="chat" disabled={busy} onClick={chooser.open}>
          <Camera aria-hidden="true" />
          {t("addPhoto")}
        </Button>
        {chooser.element}
        {problem("photoRequired")}
      </div>
      <div className="flex flex-col gap-2">
        <Label htmlFor={`${id}-note`} className="text-sm">
          {t(isOtherFailureReason(reason) ? "note" : "noteOptional")}
        </Label>
        <Textarea
          id={`${id}-note`}
          value={typed}
          disabled={busy}
          maxLength={MAX_NOTE_LENGTH}
          placeholder={t("notePlaceholder")}
          className="min-h-20 text-sm"
          onChange={({ target }) => setTyped(target.value)}
        />
        {problem("noteRequired")}
      </div>
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
      <DialogFooter>
        <Button variant="secondary" size="sm" disabled={busy} onClick={onClose}>
          {tExecution("cancel")}
        </Button>
        <Button type="submit" size="sm" disabled={busy}>
          {busy && <Spinner className="size-4" />}
          {busy ? tExecution("saving") : t("submit")}
        </Button>
      </DialogFooter>
    </form>
  );
}
