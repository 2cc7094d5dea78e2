/*
 * Collects a category and a note about a problem with an order and sends them as an issue. The
 * dialog owns the busy flag, because both EditorDialog and the form need it, and the form sets it
 * around the request. The form holds the inputs and is mounted only while the dialog is open, so
 * each opening starts empty. After a failed request it stays open with the inputs kept.
 */
import { useId, useState } from "react";
import { ORDER_ISSUE_CATEGORIES, useReportOrderIssue } from "#app/orders";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioGroupItem } from "#ui/fields";
import { Button, Label, Textarea } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";

/**
 * Serves both the limit of the text field and the counter above it, which have to agree.
 */
const MAX_NOTE_LENGTH = 500;

type ReportIssueDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  orderId: string;
  /** With the new issue's id. */
  onReported: (issueId: string) => void;
};

/** Tells support what is wrong with an order. */
export function ReportIssueDialog({ open, onOpenChange, ...form }: ReportIssueDialogProps) {
  const t = useTranslations("orderSheet.issues");
  const [busy, setBusy] = useState(false);
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)} isSaving={busy}>
      <DialogHeader>
        <DialogTitle>{t("reportTitle")}</DialogTitle>
        <DialogDescription>{t("reportDescription")}</DialogDescription>
      </DialogHeader>
      {open && <IssueForm {...form} busy={busy} onBusyChange={setBusy} onClose={() => onOpenChange(false)} />}
    </EditorDialog>
  );
}

type IssueFormProps = Pick<ReportIssueDialogProps, "orderId" | "onReported"> & {
  busy: boolean;
  onBusyChange: (busy: boolean) => void;
  onClose: () => void;
};

function IssueForm({ orderId, onReported, busy, onBusyChange, onClose }: IssueFormProps) {
  const t = useTranslations("orderSheet.issues");
  const id = useId();
  const { mutateAsync: report } = useReportOrderIssue();
  const [categoryKey, setCategoryKey] = useState("");
  const [note, setNote] = useState("");
  // Both inputs go in as one object, so the category is watched as well as the note.
  useUnsavedChanges(useIsChanged({ categoryKey, note }));
  // Undefined while no key matches, which disables the submit button and makes submit return
  // early.
  const category = ORDER_ISSUE_CATEGORIES.find(({ key }) => key === categoryKey);
  // The trimmed text is what is sent and what the button tests, while the counter and the limit
  // use the raw note. Three spaces count as 3 of 500 characters but leave the text empty, so the
  // button stays disabled; the field's required attribute alone would accept them.
  const text = note.trim();

  const submit = async () => {
    if (!category) return;
    onBusyChange(true);
    try {
      const issue = await report({ orderId, issueType: category.type, note: text, from: "fleet-issue" });
      toast.success(t("reportSuccess"));
      // Closing comes before onReported, so the caller can open something else in the dialog's
      // place. If the answer has no id, the report still counts as sent, but the caller is not
      // told.
      onClose();
      if (issue?.id) onReported(issue.id);
    } catch {
      toast.error(t("reportError"));
    } finally {
      // Runs after the form was closed, too. The flag lives in the dialog, which outlasts the
      // form, so without this reset the next opening would start out busy.
      onBusyChange(false);
    }
  };

  return (
    <form
      className="flex flex-col gap-4 text-sm"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would load a page and lose the
        // state.
        event.preventDefault();
        // Not awaited, as submit deals with a failed request on its own.
        submit();
      }}
    >
      <div className="flex flex-col gap-2">
        <p id={`${id}-type`} className="font-medium">
          {t("reportTypeLabel")}
        </p>
        <RadioGroup
          aria-labelledby={`${id}-type`}
          value={categoryKey}
          disabled={busy}
          onValueChange={(value) => setCategoryKey(String(value))}
          className="grid gap-2 sm:grid-cols-2"
        >
          {ORDER_ISSUE_CATEGORIES.map(({ key }) => (
            <label
              key={key}
              className="flex min-h-11 items-center gap-2.5 rounded-lg border px-3 has-data-checked:border-trovela-navy has-data-checked:bg-trovela-surface"
            >
              <RadioGroupItem value={key} />
              {t(`type.${key}`)}
            </label>
          ))}
        </RadioGroup>
        {categoryKey === "safety" && (
          <p
            role="status"
            className="rounded-lg border border-amber-border bg-amber-surface px-3 py-2 text-amber-strong"
          >
            {t("reportSafetyNotice")}
          </p>
        )}
      </div>
      <div className="flex flex-col gap-1.5">
        <div className="flex items-baseline justify-between gap-3">
          <Label htmlFor={`${id}-note`} className="text-sm">
            {t("reportNoteLabel")}
          </Label>
          <span className="text-trovela-grey text-xs tabular-nums">
            {t("reportCharacterCount", { count: note.length, max: MAX_NOTE_LENGTH })}
          </span>
        </div>
        <Textarea
          id={`${id}-note`}
          required
          value={note}
          maxLength={MAX_NOTE_LENGTH}
          disabled={busy}
          placeholder={t("reportNotePlaceholder")}
          aria-describedby={`${id}-hint`}
          className="min-h-24 text-sm"
          onChange={({ target }) => setNote(target.value)}
        />
        <p id={`${id}-hint`} className="text-trovela-grey text-xs">
          {t("reportNoteHint")}
        </p>
      </div>
      <DialogFooter>
        <DialogClose render={<Button variant="secondary" size="sm" disabled={busy} />}>{t("reportCancel")}</DialogClose>
        <Button type="submit" size="sm" disabled={busy || !category || !text}>
          {t(busy ? "reportSubmitting" : "reportSubmit")}
        </Button>
      </DialogFooter>
    </form>
  );
}
