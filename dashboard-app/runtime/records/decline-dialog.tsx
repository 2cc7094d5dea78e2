/*
 * Asks for an optional reason before something is turned down and hands it to the caller, who does
 * the declining. The outer component gives the dialog the busy flag as its saving state; the inner
 * one holds the text and reports it through `useUnsavedChanges`. Nothing here closes the dialog
 * after a confirmation; that is up to the caller, through `open`.
 */
import { type ReactNode, useId, useState } from "react";
import { Button, Label, Spinner, Textarea } from "#ui/foundation";
import {
  DialogClose,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  useUnsavedChanges,
} from "#ui/overlays";
import { EditorDialog } from "./editor-dialog";

/**
 * Limits the typing; trimming comes later and can only shorten the reason.
 */
const MAX_REASON_LENGTH = 500;

type DeclineFormProps = {
  title: string;
  description?: string | undefined;
  reasonLabel: string;
  confirmLabel: string;
  cancelLabel: string;
  isBusy: boolean;
  /** What is being done is this, not something beside it. */
  isDeclining?: boolean;
  onDecline: (reason: string) => void;
  /** Why it failed. */
  children?: ReactNode;
};

/** Says no to what somebody offers, and why if there is something to say. */
export function DeclineDialog({ open, onClose, ...form }: DeclineFormProps & { open: boolean; onClose: () => void }) {
  return (
    <EditorDialog open={open} onClose={onClose} isSaving={form.isBusy} className="max-w-md">
      <DeclineForm {...form} />
    </EditorDialog>
  );
}

/**
 * A caller busy with another action passes `isBusy` true and `isDeclining` false: the form locks,
 * but the confirm button shows no spinner.
 */
function DeclineForm({ isBusy, isDeclining = isBusy, onDecline, children, ...texts }: DeclineFormProps) {
  const id = useId();
  const [reason, setReason] = useState("");
  // Looks at the untrimmed text: three spaces count as unsaved, though `onDecline` would get an
  // empty string for them.
  useUnsavedChanges(reason !== "", isBusy);
  return (
    <>
      <DialogHeader>
        <DialogTitle>{texts.title}</DialogTitle>
        {texts.description && <DialogDescription>{texts.description}</DialogDescription>}
      </DialogHeader>
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={id}>{texts.reasonLabel}</Label>
        <Textarea
          id={id}
          rows={3}
          maxLength={MAX_REASON_LENGTH}
          className="min-h-20 text-sm"
          value={reason}
          disabled={isBusy}
          onChange={({ target }) => setReason(target.value)}
        />
        {children}
      </div>
      <DialogFooter>
        <DialogClose render={<Button variant="outline" size="sm" disabled={isBusy} />}>{texts.cancelLabel}</DialogClose>
        <Button
          variant="destructive"
          size="sm"
          className="px-4"
          disabled={isBusy}
          onClick={() => onDecline(reason.trim())}
        >
          {isDeclining && <Spinner />}
          {texts.confirmLabel}
        </Button>
      </DialogFooter>
    </>
  );
}
