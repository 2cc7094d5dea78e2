/*
 * Shows a dialog that reports an issue on an order from inside a chat and links the report to that
 * conversation. The outer component owns only the dialog and its title, while the form within
 * holds the three values, checks them and sends them. A submit passes one readiness check, then
 * the mutation, then a toast. The dialog closes by itself only when the report went through, so a
 * failure leaves what was typed in place for another try.
 */
import { useId, useState } from "react";
import { ORDER_ISSUE_CATEGORIES, useReportOrderIssue } from "#app/orders";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, Input, Label, Textarea } from "#ui/foundation";
import { DialogClose, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";

/**
 * Applied to the text as typed. The note is trimmed before it is sent, so it can only become
 * shorter than this.
 */
const MAX_NOTE_LENGTH = 2000;

type CreateCaseFromChatDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  conversationId: string;
  defaultOrderId: string;
};

/** Hands what was said in a chat on to support, as an issue of the order. */
export function CreateCaseFromChatDialog({ open, onOpenChange, ...form }: CreateCaseFromChatDialogProps) {
  const t = useTranslations("dashboardInbox.thread.case.create");
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)} className="max-w-md">
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
      </DialogHeader>
      <CaseForm {...form} onClose={() => onOpenChange(false)} />
    </EditorDialog>
  );
}

type CaseFormProps = { conversationId: string; defaultOrderId: string; onClose: () => void };

/**
 * Lives apart from the dialog so that the fields and their state belong to the dialog's content.
 * It closes through onClose alone and does not know who holds the open flag.
 */
function CaseForm({ conversationId, defaultOrderId, onClose }: CaseFormProps) {
  const t = useTranslations("dashboardInbox.thread.case.create");
  const tIssue = useTranslations("orderSheet.issues.type");
  const ids = { order: useId(), type: useId(), note: useId() };
  // The prop gives only the first value. A later change of defaultOrderId does not overwrite what
  // stands in the field while the form stays mounted.
  const [orderId, setOrderId] = useState(defaultOrderId);
  const [typeKey, setTypeKey] = useState("");
  const [note, setNote] = useState("");
  const { mutateAsync: report, isPending } = useReportOrderIssue();
  useUnsavedChanges(useIsChanged({ orderId, typeKey, note }), isPending);
  // The select holds the key, whereas the report carries the type of the category, so the key is
  // looked up here. The placeholder option has an empty value and is no choice of category.
  const category = ORDER_ISSUE_CATEGORIES.find(({ key }) => key === typeKey);
  // Blank text does not count: an order of " 12 " is ready and goes out as "12", but a note of
  // three spaces keeps the button disabled. A running report also makes this false, which stops a
  // second one.
  const isReady = orderId.trim() !== "" && category !== undefined && note.trim() !== "" && !isPending;

  const submit = async () => {
    // Holds the rule apart from the disabled button, and tells TypeScript that category is defined
    // further down.
    if (!isReady) return;
    try {
      // Awaited in its rejecting form, so that a failure jumps to the catch and skips both the
      // success toast and the close.
      await report({
        orderId: orderId.trim(),
        issueType: category.type,
        note: note.trim(),
        from: "ops-convert",
        linkedConversationId: conversationId,
      });
      toast.success(t("success"));
      onClose();
    } catch {
      toast.error(t("error"));
    }
  };

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page anew.
        event.preventDefault();
        submit();
      }}
    >
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={ids.order}>{t("orderLabel")}</Label>
        <Input
          id={ids.order}
          value={orderId}
          placeholder={t("orderPlaceholder")}
          className="h-11 text-base"
          onChange={({ target }) => setOrderId(target.value)}
        />
      </div>
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={ids.type}>{t("typeLabel")}</Label>
        <select
          id={ids.type}
          value={typeKey}
          className="h-11 rounded-field border bg-white px-3 text-base outline-none focus:border-trovela-navy"
          onChange={({ target }) => setTypeKey(target.value)}
        >
          <option value="">{t("typePlaceholder")}</option>
          {ORDER_ISSUE_CATEGORIES.map(({ key }) => (
            <option key={key} value={key}>
              {tIssue(key)}
            </option>
          ))}
        </select>
      </div>
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={ids.note}>{t("noteLabel")}</Label>
        <Textarea
          id={ids.note}
          value={note}
          maxLength={MAX_NOTE_LENGTH}
          onChange={({ target }) => setNote(target.value)}
        />
      </div>
      <DialogFooter>
        <DialogClose render={<Button variant="secondary" size="sm" />}>{t("cancel")}</DialogClose>
        <Button type="submit" size="sm" disabled={!isReady}>
          {t(isPending ? "submitting" : "submit")}
        </Button>
      </DialogFooter>
    </form>
  );
}
