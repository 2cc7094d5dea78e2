import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { DISPLAY_TIME_ZONE, sendChange, todayDateKey, useDashboardRouter, useDebouncedValue } from "#app/runtime";
import { readAnew } from "#app/runtime/records";
import { type FleetInvoice, FleetInvoiceState } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Textarea } from "#ui/foundation";
import { toast } from "#ui/toast";
import type { FleetInvoiceActions } from "../data/fleet-invoice-actions";
import { fleetInvoicesClient } from "../data/fleet-invoice-clients";
import { fleetInvoiceKeys } from "../data/fleet-invoice-queries";
import { useFleetInvoice, useInvalidateFleetInvoices } from "../data/use-fleet-invoices";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { invoiceLabel, outstandingCents, reminderLevelKey } from "../rules/invoice-status";
import { InvoiceActionDialog } from "./invoice-action-dialog";
import { InvoiceAmountInput } from "./invoice-amount-input";
import { INVOICE_INPUT_CLASS, InvoiceField } from "./invoice-field";
import { NextReminderPreview } from "./reminder-preview";

const WRITTEN_MS = 500;

export type InvoiceActionKind = "payment" | "credit" | "send" | "remind" | "pause";

type ActionProps = {
  organizationId: string;
  invoice: FleetInvoice;
  actions: FleetInvoiceActions;
  onClose: () => void;
};

/** What can be done with an issued invoice, each in its dialog. */
export function InvoiceAction({ kind, ...props }: ActionProps & { kind: InvoiceActionKind }) {
  const Action = DIALOGS[kind];
  return <Action {...props} />;
}

/**
 * Runs a step, reads the invoices anew whether it worked or not, and closes after success. `isDone` tells by the invoice
 * whether a step took place of which only the answer was lost.
 */
function useAction(
  { organizationId, invoice, onClose }: ActionProps,
  work: () => Promise<unknown>,
  doneText: string,
  isDone: (now: FleetInvoice) => boolean = () => false,
) {
  const invalidate = useInvalidateFleetInvoices(organizationId);
  const stored = useFleetInvoice(organizationId, invoice.id);
  const { mutate, isPending, error } = useMutation({
    mutationFn: () =>
      sendChange(work, async () => {
        const now = await readAnew(stored);
        return now && isDone(now) ? now : undefined;
      }),
    onSuccess: () => {
      toast.success(doneText);
      onClose();
    },
    onSettled: invalidate,
    meta: { silent: true },
  });
  return { isBusy: isPending, error, onConfirm: () => mutate(), onClose };
}

function PaymentDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices");
  const { money } = useInvoiceFormats();
  const { invoice, actions } = props;
  const today = todayDateKey(DISPLAY_TIME_ZONE);
  // What was open when the dialog opened: that is what the amount was compared with.
  const [{ open, paidCents }] = useState({ open: outstandingCents(invoice), paidCents: invoice.paidCents });
  const [amountCents, setAmountCents] = useState(open);
  const [paymentDate, setPaymentDate] = useState(today);
  const [reference, setReference] = useState("");
  const isTooHigh = amountCents > open;
  const action = useAction(
    props,
    () => actions.recordPayment({ invoiceId: invoice.id, amountCents, paymentDate, reference: reference.trim() }),
    t("detail.paymentRecorded"),
    (now) => now.paidCents >= paidCents + amountCents,
  );
  return (
    <InvoiceActionDialog
      {...action}
      onConfirm={() => !isTooHigh && amountCents > 0n && action.onConfirm()}
      title={t("recordPayment")}
      description={t("detail.paymentText", { amount: money(open), number: invoiceLabel(invoice) })}
      confirmLabel={t("recordPayment")}
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <InvoiceField label={t("amount")} error={isTooHigh && t("detail.paymentTooHigh", { amount: money(open) })}>
          <InvoiceAmountInput cents={amountCents} label={t("amount")} onChange={setAmountCents} />
        </InvoiceField>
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
  const t = useTranslations("fleetInvoices");
  return (
    <InvoiceField label={t("reference")}>
      <input
        className={INVOICE_INPUT_CLASS}
        value={value}
        required
        // More than blanks.
        pattern=".*\S.*"
        maxLength={200}
        onChange={({ currentTarget }) => onChange(currentTarget.value)}
      />
    </InvoiceField>
  );
}

export function ReminderNoteField({ value, onChange }: TextFieldProps) {
  const t = useTranslations("fleetInvoices.reminders");
  return (
    <InvoiceField label={t("note")}>
      <Textarea
        className="min-h-0 text-sm"
        rows={3}
        maxLength={500}
        value={value}
        onChange={({ currentTarget }) => onChange(currentTarget.value)}
      />
    </InvoiceField>
  );
}

function CreditDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices.detail");
  const router = useDashboardRouter();
  const queryClient = useQueryClient();
  const { money } = useInvoiceFormats();
  const { organizationId, invoice, actions } = props;
  const [reason, setReason] = useState("");
  const amount = money(invoice.grossTotalCents);
  const credit = async () => {
    const requestId = actions.requestId(`credit:${invoice.id}:${reason}`);
    const answer = await fleetInvoicesClient().creditFleetInvoice({ invoiceId: invoice.id, reason, requestId });
    if (!answer.invoice) return;
    queryClient.setQueryData(fleetInvoiceKeys.detail(organizationId, answer.invoice.id), answer.invoice);
    await router.push(`/fleet/invoices/${answer.invoice.id}`);
  };
  return (
    <InvoiceActionDialog
      {...useAction(props, credit, t("credited"), ({ state }) => state === FleetInvoiceState.CREDITED)}
      title={t("credit")}
      description={t("creditText", { number: invoice.documentNumber, amount })}
      confirmLabel={t("creditConfirm", { amount })}
    >
      <InvoiceField label={t("creditReason")}>
        <input
          className={INVOICE_INPUT_CLASS}
          value={reason}
          required
          pattern=".*\S.*"
          maxLength={500}
          onChange={({ currentTarget }) => setReason(currentTarget.value)}
        />
      </InvoiceField>
    </InvoiceActionDialog>
  );
}

function SendDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices.detail");
  const { invoice, actions } = props;
  const email = invoice.draft?.customer?.email ?? "";
  return (
    <InvoiceActionDialog
      {...useAction(props, () => actions.send(invoice.id), t("sent"))}
      title={t("send")}
      description={t("sendText", { number: invoice.documentNumber, email })}
      confirmLabel={t("send")}
    />
  );
}

function RemindDialog(props: ActionProps) {
  const t = useTranslations("fleetInvoices.detail");
  const tLevel = useTranslations("fleetInvoices.reminders.levels");
  const { organizationId, invoice, actions } = props;
  const [note, setNote] = useState("");
  // The preview follows once the note is written, not with each letter.
  const writtenNote = useDebouncedValue(note.trim(), WRITTEN_MS);
  const level = tLevel(`${reminderLevelKey(invoice.reminderLevel + 1)}`);
  return (
    <InvoiceActionDialog
      {...useAction(props, () => actions.remind(invoice, note.trim()), t("reminderSent"))}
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
  const { invoice, actions } = props;
  const [reason, setReason] = useState("");
  return (
    <InvoiceActionDialog
      {...useAction(props, () => actions.setReminderPause(invoice, true, reason.trim()), t("paused"))}
      title={t("pause")}
      description={t("pauseText")}
      confirmLabel={t("pause")}
    >
      <InvoiceField label={t("pauseReason")}>
        <input
          className={INVOICE_INPUT_CLASS}
          value={reason}
          maxLength={200}
          onChange={({ currentTarget }) => setReason(currentTarget.value)}
        />
      </InvoiceField>
    </InvoiceActionDialog>
  );
}

const DIALOGS = {
  payment: PaymentDialog,
  credit: CreditDialog,
  send: SendDialog,
  remind: RemindDialog,
  pause: PauseDialog,
};
