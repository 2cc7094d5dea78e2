/*
 * Holds the dialogs for one issued invoice: record a payment, credit, send, remind and pause
 * reminders. InvoiceAction picks the dialog by kind; each keeps its input in state, sends it
 * through useFleetInvoiceChange and leaves progress and errors to InvoiceActionDialog. Success
 * shows a toast and closes the dialog, and a credit also leads to the new document. After a
 * failure the dialog stays open with its input. Payment, send and remind also submit figures
 * frozen at opening, so fresh invoice data does not change what the user is confirming.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { DISPLAY_TIME_ZONE, todayDateKey, useDashboardRouter, useDebouncedValue } from "#app/runtime";
import type { FleetInvoice } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { DateField, Field } from "#ui/fields";
import { Textarea } from "#ui/foundation";
import { toast } from "#ui/toast";
import { fleetInvoiceKeys } from "../data/fleet-invoice-queries";
import { fleetInvoiceActions, useFleetInvoiceChange } from "../data/use-fleet-invoice-actions";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { invoiceLabel, outstandingCents, reminderLevelKey } from "../rules/invoice-status";
import { InvoiceActionDialog } from "./invoice-action-dialog";
import { InvoiceAmountInput } from "./invoice-amount-input";
import { InvoiceInput } from "./invoice-input";
import { NextReminderPreview } from "./reminder-preview";

/**
 * How long, in milliseconds, the reminder note must rest before the preview takes it over.
 */
const WRITTEN_MS = 500;

export type InvoiceActionKind = "payment" | "credit" | "send" | "remind" | "pause";

type ActionProps = {
  organizationId: string;
  invoice: FleetInvoice;
  onClose: () => void;
};

/** What can be done with an issued invoice, each in its dialog. */
export function InvoiceAction({ kind, ...props }: ActionProps & { kind: InvoiceActionKind }) {
  // Each kind is a component of its own, so a change of kind mounts a new dialog and carries no
  // input over from the last one.
  const Action = DIALOGS[kind];
  return <Action {...props} />;
}

/** Says that a step is done, and closes its dialog. */
function useDone({ onClose }: ActionProps, text: string) {
  // Returns a callback for onSuccess, so nothing happens during rendering and a failed request
  // leaves the dialog open.
  return () => {
    toast.success(text);
    onClose();
  };
}

function PaymentDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices");
  const { money } = useInvoiceFormats();
  const { organizationId, invoice, onClose } = props;
  // Taken in the display time zone, so the browser's own zone does not shift the day. It is both
  // the default and the latest date allowed.
  const today = todayDateKey(DISPLAY_TIME_ZONE);
  // What was open when the dialog opened: that is what the amount was compared with.
  const [{ open, paidCents }] = useState({ open: outstandingCents(invoice), paidCents: invoice.paidCents });
  // Starts with the whole open amount; a smaller one records a part payment. With 10000n open,
  // 2500n and 10000n can be confirmed, 10001n shows the error, and neither 10001n nor 0n is sent.
  const [amountCents, setAmountCents] = useState(open);
  const [paymentDate, setPaymentDate] = useState(today);
  const [reference, setReference] = useState("");
  const isTooHigh = amountCents > open;
  const record = useFleetInvoiceChange(organizationId, {
    ...fleetInvoiceActions.recordPayment,
    onSuccess: useDone(props, t("detail.paymentRecorded")),
  });
  // amountCents is this payment, while paidCents is what had already been paid when the dialog
  // opened. The two must not be added up here.
  const payment = { invoiceId: invoice.id, amountCents, paymentDate, reference: reference.trim(), paidCents };
  return (
    <InvoiceActionDialog
      isBusy={record.isPending}
      error={record.error}
      onConfirm={() => !isTooHigh && amountCents > 0n && record.mutate(payment)}
      onClose={onClose}
      title={t("recordPayment")}
      description={t("detail.paymentText", { amount: money(open), number: invoiceLabel(invoice) })}
      confirmLabel={t("recordPayment")}
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label={t("amount")} error={isTooHigh && t("detail.paymentTooHigh", { amount: money(open) })}>
          <InvoiceAmountInput cents={amountCents} label={t("amount")} onChange={setAmountCents} />
        </Field>
        <DateField
          size="sm"
          label={t("paymentDate")}
          value={paymentDate}
          max={today}
          required
          onChange={setPaymentDate}
        />
      </div>
      <ReferenceField value={reference} onChange={setReference} />
    </InvoiceActionDialog>
  );
}

type TextFieldProps = { value: string; onChange: (value: string) => void };

/** How the payment is found on the bank statement. */
export function ReferenceField({ value, onChange }: TextFieldProps) {
  // "required" alone accepts a single space, so the pattern asks for at least one visible
  // character. The text is passed on as typed; PaymentDialog trims it when it builds the payment,
  // so blanks between words can be typed normally.
  const t = useTranslations("fleetInvoices");
  return (
    <Field label={t("reference")}>
      <InvoiceInput
        value={value}
        required
        // More than blanks.
        pattern=".*\S.*"
        maxLength={200}
        onChange={({ currentTarget }) => onChange(currentTarget.value)}
      />
    </Field>
  );
}

export function ReminderNoteField({ value, onChange }: TextFieldProps) {
  // The note is optional, so an empty text passes. Blanks at the ends are left in here and trimmed
  // by RemindDialog.
  const t = useTranslations("fleetInvoices.reminders");
  return (
    <Field label={t("note")}>
      <Textarea
        className="min-h-0 text-sm"
        rows={3}
        maxLength={500}
        value={value}
        onChange={({ currentTarget }) => onChange(currentTarget.value)}
      />
    </Field>
  );
}

function CreditDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices.detail");
  const router = useDashboardRouter();
  const queryClient = useQueryClient();
  const { money } = useInvoiceFormats();
  const { organizationId, invoice, onClose } = props;
  const [reason, setReason] = useState("");
  // The gross total of the invoice, not the outstanding amount: payments already made do not lower
  // the figure named in the text and on the button.
  const amount = money(invoice.grossTotalCents);
  const done = useDone(props, t("credited"));
  const credit = useFleetInvoiceChange(organizationId, {
    ...fleetInvoiceActions.credit,
    // The order matters: the credit note is put into the cache first, so its page can find it
    // there, then the dialog closes, and only then does the route change.
    onSuccess: async (creditNote) => {
      // Stored under the id of the new credit note, not under that of the credited invoice.
      queryClient.setQueryData(fleetInvoiceKeys.detail(organizationId, creditNote.id), creditNote);
      done();
      await router.push(`/fleet/invoices/${creditNote.id}`);
    },
  });
  return (
    <InvoiceActionDialog
      isBusy={credit.isPending}
      error={credit.error}
      onConfirm={() => credit.mutate({ invoiceId: invoice.id, reason })}
      onClose={onClose}
      title={t("credit")}
      description={t("creditText", { number: invoice.documentNumber, amount })}
      confirmLabel={t("creditConfirm", { amount })}
    >
      <Field label={t("creditReason")}>
        <InvoiceInput
          value={reason}
          required
          pattern=".*\S.*"
          maxLength={500}
          onChange={({ currentTarget }) => setReason(currentTarget.value)}
        />
      </Field>
    </InvoiceActionDialog>
  );
}

function SendDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices.detail");
  const { organizationId, invoice, onClose } = props;
  // Only for the description; the request itself carries no address. Without a draft or customer
  // the text is empty.
  const email = invoice.draft?.customer?.email ?? "";
  const { id: invoiceId, version, paidCents, reminderLevel } = invoice;
  // State without a setter keeps the values of the first render. If the dialog opened on version 3
  // and the invoice prop moves on to 4, version 3 is still what gets sent.
  const [sending] = useState({ invoiceId, version, paidCents, reminderLevel });
  const send = useFleetInvoiceChange(organizationId, {
    ...fleetInvoiceActions.send,
    onSuccess: useDone(props, t("sent")),
  });
  return (
    <InvoiceActionDialog
      isBusy={send.isPending}
      error={send.error}
      onConfirm={() => send.mutate(sending)}
      onClose={onClose}
      title={t("send")}
      description={t("sendText", { number: invoice.documentNumber, email })}
      confirmLabel={t("send")}
    />
  );
}

function RemindDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices.detail");
  const tLevel = useTranslations("fleetInvoices.reminders.levels");
  const { organizationId, invoice, onClose } = props;
  const [note, setNote] = useState("");
  // Frozen at opening, so the title, the button and the request all refer to the same level.
  const [{ reminderLevel }] = useState(invoice);
  // The preview follows once the note is written, not with each letter.
  const writtenNote = useDebouncedValue(note.trim(), WRITTEN_MS);
  // Names the reminder about to be sent, one above the level reached. At level 0 the key is looked
  // up for 1, while the request carries 0.
  const level = tLevel(`${reminderLevelKey(reminderLevel + 1)}`);
  const remind = useFleetInvoiceChange(organizationId, {
    ...fleetInvoiceActions.remind,
    onSuccess: useDone(props, t("reminderSent")),
  });
  // Confirming sends the current note, not the delayed one. Somebody who confirms within half a
  // second of the last letter sends the full text, even if the preview still lags behind.
  return (
    <InvoiceActionDialog
      isBusy={remind.isPending}
      error={remind.error}
      onConfirm={() => remind.mutate({ invoiceId: invoice.id, reminderLevel, note: note.trim() })}
      onClose={onClose}
      title={t("remindTitle", { level })}
      confirmLabel={t("remind", { level })}
      className="max-h-[90dvh] max-w-xl"
    >
      <ReminderNoteField value={note} onChange={setNote} />
      <NextReminderPreview organizationId={organizationId} invoiceId={invoice.id} note={writtenNote} />
    </InvoiceActionDialog>
  );
}

function PauseDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices.detail");
  const { organizationId, invoice, onClose } = props;
  const [reason, setReason] = useState("");
  // The action takes a paused flag, and this dialog only ever sends true. The reason may stay
  // empty.
  const pause = useFleetInvoiceChange(organizationId, {
    ...fleetInvoiceActions.setReminderPause,
    onSuccess: useDone(props, t("paused")),
  });
  return (
    <InvoiceActionDialog
      isBusy={pause.isPending}
      error={pause.error}
      onConfirm={() => pause.mutate({ invoiceId: invoice.id, paused: true, reason: reason.trim() })}
      onClose={onClose}
      title={t("pause")}
      description={t("pauseText")}
      confirmLabel={t("pause")}
    >
      <Field label={t("pauseReason")}>
        <InvoiceInput value={reason} maxLength={200} onChange={({ currentTarget }) => setReason(currentTarget.value)} />
      </Field>
    </InvoiceActionDialog>
  );
}

/**
 * Needs an entry for each InvoiceActionKind, or the lookup in InvoiceAction no longer type-checks.
 * It can stand below InvoiceAction because it is read only when that renders.
 */
const DIALOGS = {
  payment: PaymentDialog,
  credit: CreditDialog,
  send: SendDialog,
  remind: RemindDialog,
  pause: PauseDialog,
};
