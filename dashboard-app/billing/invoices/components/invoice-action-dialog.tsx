/*
 * Puts the fields of one invoice action into a dialog with a form, error lines and a confirm
 * button. The caller owns the request: onConfirm starts it, and isBusy and the error props report
 * on it. Success does not close the dialog here; the caller has to unmount it. The only state kept
 * is whether the texts differ from those at opening.
 */
import { type ReactNode, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import {
  CancelButton,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "#ui/overlays";
import { InvoiceErrorAlert, InvoiceErrorText } from "./invoice-error-alert";

type InvoiceActionDialogProps = {
  title: ReactNode;
  description?: ReactNode;
  confirmLabel: ReactNode;
  isBusy: boolean;
  error?: unknown;
  /** A failure that is already put into words. */
  errorText?: string | null;
  onConfirm: () => void;
  onClose: () => void;
  className?: string;
  /** What has to be filled in or looked at first. */
  children?: ReactNode;
};

/**
 * Snapshot of the field values in document order. JSON keeps the borders between fields, so "ab"
 * and "" differ from "a" and "b".
 */
const textsOf = (form: HTMLFormElement) =>
  JSON.stringify([...form.querySelectorAll<HTMLInputElement>("input, textarea")].map(({ value }) => value));

/** One step with issued invoices. It stays open until that has worked. Mount it only while it is open. */
export function InvoiceActionDialog({
  title,
  description,
  confirmLabel,
  isBusy,
  error,
  errorText,
  onConfirm,
  onClose,
  className,
  children,
}: InvoiceActionDialogProps) {
  const t = useTranslations("fleetInvoices");
  // Compared afresh on each change, so typing a text back to its starting value makes the form
  // count as unchanged again.
  const [isTyped, setTyped] = useState(false);
  const found = useRef<string>(undefined);
  return (
    <Dialog open onOpenChange={(next) => next || onClose()} isChanged={isTyped} isSaving={isBusy}>
      <DialogContent className={className} showCloseButton={!isBusy}>
        <form
          className="flex flex-col gap-5"
          ref={(form) => {
            // This inline ref runs again after each render, and ??= makes sure that only the first
            // snapshot is kept. With a plain assignment the typed text would become the starting
            // point.
            if (form) found.current ??= textsOf(form);
          }}
          onChange={({ currentTarget }) => setTyped(textsOf(currentTarget) !== found.current)}
          onSubmit={(event) => {
            // Keeps the browser from sending the form and loading a new page. The submit event
            // only comes once the browser's field checks have passed, so required, pattern and
            // custom validity hold before onConfirm runs.
            event.preventDefault();
            onConfirm();
          }}
        >
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            {description && <DialogDescription>{description}</DialogDescription>}
          </DialogHeader>
          {children}
          <InvoiceErrorAlert error={error} />
          <InvoiceErrorText text={errorText} />
          <DialogFooter>
            <CancelButton variant="secondary" size="sm" disabled={isBusy} onClick={onClose}>
              {t("cancel")}
            </CancelButton>
            <Button type="submit" size="sm" disabled={isBusy}>
              {isBusy && <Spinner className="size-4" />}
              {confirmLabel}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
