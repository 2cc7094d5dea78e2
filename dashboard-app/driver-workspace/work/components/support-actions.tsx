/*
 * Renders a help menu and, for the support actions in it, one dialog that asks for a note before
 * anything is sent. Picking an action stores it in the menu component, which opens the dialog;
 * closing clears it again. The dialog hands the action and its note to the caller's onConfirm and
 * closes itself when the answer is true. After a failed try it stays open with the typed note and
 * shows the caller's error. The entries for calling the fleet and for a stop that is not possible
 * act at once and bypass the dialog.
 */
import { LifeBuoy } from "lucide-react";
import { useState } from "react";
import { readMetadataPhone, useActiveOrganization, useDashboardPlatform } from "#app/runtime";
import { EditorDialog } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Label, Spinner, Textarea } from "#ui/foundation";
import {
  DialogClose,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "#ui/overlays";
import type { SupportAction } from "../data/use-driver-execution";

/**
 * Counts the raw text in the field, including spaces at its ends.
 */
const MAX_NOTE_LENGTH = 500;

type SupportActionsProps = {
  /**
   * Menu entries appear in this order and use the action as their React key, so no action may
   * occur twice.
   */
  offered: readonly SupportAction[];
  busy: boolean;
  /**
   * An empty string means that there is no error.
   */
  error: string;
  /** Answers whether it was done. */
  onConfirm: (action: SupportAction, note: string) => Promise<boolean>;
  /** Only where the tour's dispatcher can decide how a stop goes on. */
  onNotPossible?: (() => void) | undefined;
};

/** What a driver can do when a stop does not go as planned. */
export function SupportActions({ offered, busy, error, onConfirm, onNotPossible }: SupportActionsProps) {
  const t = useTranslations("fleetDriver.execution");
  const tExecution = useTranslations("orderExecution");
  // Undefined keeps the dialog closed.
  const [chosen, setChosen] = useState<SupportAction>();
  const platform = useDashboardPlatform();
  // As long as no organization is loaded, or it is not a fleet, the phone stays empty and the call
  // entry is left out. Otherwise everything but digits and plus signs is dropped for the tel:
  // address: "+1 (555) 010-20" becomes "+155501020".
  const organization = useActiveOrganization().data;
  // An independent driver would call himself.
  const fleetPhone =
    organization?.type === "fleet" ? readMetadataPhone(organization.metadata).replace(/[^+\d]/g, "") : "";
  const names = { issue: tExecution("reportIssue"), release: t("release"), noShow: t("noShow") };
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          disabled={busy}
          className={cn(buttonVariants({ variant: "outline", size: "icon" }), "h-14 w-auto px-4 text-sm")}
        >
          <LifeBuoy aria-hidden="true" />
          {t("help")}
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          {fleetPhone && (
            <DropdownMenuItem onClick={() => platform.openExternal(new URL(`tel:${fleetPhone}`)).catch(() => {})}>
              {tExecution("callFleet")}
            </DropdownMenuItem>
          )}
          {onNotPossible && <DropdownMenuItem onClick={onNotPossible}>{t("notPossible.entry")}</DropdownMenuItem>}
          {offered.map((action) => (
            <DropdownMenuItem key={action} onClick={() => setChosen(action)}>
              {names[action]}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
      <SupportDialog
        action={chosen}
        names={names}
        busy={busy}
        error={error}
        onClose={() => setChosen(undefined)}
        onConfirm={onConfirm}
      />
    </>
  );
}

type SupportDialogProps = Pick<SupportActionsProps, "busy" | "error" | "onConfirm"> & {
  action: SupportAction | undefined;
  /**
   * Needs a name for every action, so a new SupportAction does not compile until it has one.
   */
  names: Record<SupportAction, string>;
  onClose: () => void;
};

/**
 * Stays mounted while closed, so its state outlives a single use and has to be reset by close.
 */
function SupportDialog({ action, names, busy, error, onClose, onConfirm }: SupportDialogProps) {
  const t = useTranslations("fleetDriver.execution");
  const tExecution = useTranslations("orderExecution");
  const [note, setNote] = useState("");
  // The error from outside is shared by the support actions and may stem from an earlier use of
  // the dialog. It is shown only after a try since the last close.
  const [hasTried, setTried] = useState(false);
  // Once an order is returned, the page leads away from it before the note is empty.
  const [isSending, setSending] = useState(false);
  // Remembers the last action once `action` is undefined again, so that title, hint and labels
  // keep their text while the dialog closes.
  const [shown, setShown] = useState<SupportAction>("issue");
  // Setting state during rendering makes React render again at once, before the old title could be
  // seen. The comparison ends this after one round; without it the rendering would loop.
  if (action && action !== shown) setShown(action);
  const hints = { issue: undefined, release: t("releaseHint"), noShow: t("noShowHint") };
  const isIssue = shown === "issue";
  // An empty report helps nobody.
  const isIncomplete = isIssue && !note.trim();
  // Without the reset, a note typed for one action would turn up in the dialog of the next one.
  const close = () => {
    setNote("");
    setTried(false);
    onClose();
  };

  const confirm = async () => {
    // Repeats the condition of the disabled button, and also covers the moment in which the dialog
    // closes and has no action any more.
    if (busy || isIncomplete || !action) return;
    setTried(true);
    setSending(true);
    const isDone = await onConfirm(action, note);
    // After a failure the typed note counts as an unsaved change again.
    setSending(false);
    if (isDone) close();
  };

  return (
    <EditorDialog
      open={action !== undefined}
      onClose={close}
      isSaving={busy}
      isChanged={!isSending && note.trim() !== ""}
    >
      <DialogHeader>
        <DialogTitle>{names[shown]}</DialogTitle>
        {hints[shown] && <DialogDescription>{hints[shown]}</DialogDescription>}
      </DialogHeader>
      <form
        className="flex flex-col gap-4 text-sm"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault();
          confirm();
        }}
      >
        <Label className="flex flex-col gap-2 text-sm">
          {isIssue ? tExecution("describeIssue") : t("notPossible.noteOptional")}
          <Textarea
            value={note}
            disabled={busy}
            maxLength={MAX_NOTE_LENGTH}
            className="min-h-24 text-sm"
            onChange={({ target }) => setNote(target.value)}
          />
        </Label>
        {hasTried && error && (
          <p role="alert" className="text-destructive">
            {error}
          </p>
        )}
        <DialogFooter>
          <DialogClose render={<Button variant="secondary" size="sm" disabled={busy} />}>
            {tExecution("cancel")}
          </DialogClose>
          <Button type="submit" size="sm" disabled={busy || isIncomplete}>
            {busy && <Spinner className="size-4" />}
            {busy ? tExecution("saving") : isIssue ? tExecution("sendIssue") : t("confirm")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}
