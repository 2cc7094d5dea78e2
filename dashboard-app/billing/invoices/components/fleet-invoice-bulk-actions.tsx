/*
 * Shows a bar for the selected invoices and carries out one payment or reminder per invoice from a
 * confirming dialog. The parent holds the selection; this component narrows it to what can be paid
 * or reminded and remembers which invoices a run has already settled. Both dialogs go through the
 * same run function, which works through the entries, refreshes the list, and then either closes
 * and clears everything or stays open naming the failures. A second confirmation therefore takes
 * up only what is left.
 */
import { useState } from "react";
import { DISPLAY_TIME_ZONE, todayDateKey } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import type { FleetInvoice } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Button, keepClear } from "#ui/foundation";
import { fleetInvoiceActions } from "../data/use-fleet-invoice-actions";
import { useInvalidateFleetInvoices } from "../data/use-fleet-invoices";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { mapFleetInvoiceError } from "../rules/invoice-error";
import { invoiceLabel, isPayable, isRemindable, outstandingCents, reminderLevelKey } from "../rules/invoice-status";
import { runInOrder } from "../rules/run-in-order";
import { InvoiceActionDialog } from "./invoice-action-dialog";
import { ReferenceField, ReminderNoteField } from "./invoice-actions";

type FleetInvoiceBulkActionsProps = {
  organizationId: string;
  /** Those of the list that are known. */
  invoices: readonly FleetInvoice[];
  /** Whether everything in sight is selected, so that somebody may mean those further down, too. */
  hasTickedAll: boolean;
  /**
   * May hold ids that are not among the invoices or can no longer be paid; they are filtered out
   * before use.
   */
  selectedIds: ReadonlySet<string>;
  /**
   * Replaces the whole selection and does not add to it.
   */
  onSelect: (ids: ReadonlySet<string>) => void;
  /** Ends the selection. */
  onClear: () => void;
};

/**
 * Starts at 0n because the amounts are bigint, and adding a number to a bigint throws. An empty
 * list sums to 0n.
 */
const sumOf = (invoices: readonly FleetInvoice[]) =>
  invoices.reduce((sum, invoice) => sum + outstandingCents(invoice), 0n);

/**
 * Tied to the version, a settled mark stops applying as soon as the list brings the same invoice
 * in another version. With the id alone, the invoice would stay hidden from later runs.
 */
const versionKey = ({ id, version }: FleetInvoice) => `${id} ${version}`;

/** Records payments or sends reminders for several invoices at once. */
export function FleetInvoiceBulkActions({
  organizationId,
  invoices,
  hasTickedAll,
  selectedIds,
  onSelect,
  onClear,
}: FleetInvoiceBulkActionsProps) {
  const t = useTranslations("fleetInvoices");
  const { money } = useInvoiceFormats();
  // Called with the whole outstanding amount of each invoice; a partial amount cannot be entered
  // here.
  const pay = useChange(fleetInvoiceActions.recordPayment);
  const remind = useChange(fleetInvoiceActions.remind);
  const invalidate = useInvalidateFleetInvoices(organizationId);
  const [dialog, setDialog] = useState<"payment" | "reminder" | null>(null);
  // Covers the whole run including the refresh of the list, whereas the state of a single mutation
  // would flicker between invoices.
  const [isBusy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const [note, setNote] = useState("");
  const [reference, setReference] = useState("");
  // Both the first value of the payment date and its upper limit, taken in the display time zone
  // and not in that of the browser.
  const today = todayDateKey(DISPLAY_TIME_ZONE);
  const [paymentDate, setPaymentDate] = useState(today);

  // Until the list has loaded anew it still shows as open what a first attempt has already settled.
  const [settled, setSettled] = useState<ReadonlySet<string>>(new Set());
  const selected = invoices.filter((invoice) => selectedIds.has(invoice.id) && !settled.has(versionKey(invoice)));
  const payable = selected.filter(isPayable);
  const remindable = selected.filter(isRemindable);
  // An open dialog keeps the bar in place. During a run the settled marks can empty the payable
  // list before the refresh is done, and without this condition the dialog would vanish midway.
  if (payable.length === 0 && !dialog) return null;
  // Drawn from all known invoices, not just the selected ones. With 50 payable and 20 of them
  // selected, the button to select all offers 50.
  const selectable = invoices.filter(isPayable);

  // Entries that are not reported as failed count as done. If B fails among A, B and C, the keys
  // of A and C are marked as settled, and confirming again sends only B. Without the marks, A and
  // C could be paid or reminded twice.
  async function run(entries: readonly FleetInvoice[], work: (invoice: FleetInvoice) => Promise<unknown>) {
    setBusy(true);
    setFailure(null);
    const problem = await runInOrder(entries, work);
    const done = entries.filter((entry) => !problem?.failed.includes(entry)).map(versionKey);
    // Set before the refresh is awaited, and built on the previous set so that the marks of
    // earlier attempts remain.
    setSettled((known) => new Set([...known, ...done]));
    await invalidate();
    setBusy(false);
    if (problem) {
      const { failed, lastError } = problem;
      // Only the last error is explained, but each failed invoice is named. Returning here keeps
      // the dialog, the note and the reference for another attempt.
      setFailure(`${mapFleetInvoiceError(lastError, t)} (${failed.map(invoiceLabel).join(", ")})`);
      return;
    }
    setDialog(null);
    setNote("");
    setReference("");
    // Comes only after full success, since clearing the selection earlier would lose the invoices
    // still to be retried.
    onClear();
  }

  const open = (kind: "payment" | "reminder") => {
    // Keeps an error of an earlier attempt from showing up in a newly opened dialog.
    setFailure(null);
    setDialog(kind);
  };
  const shared = { isBusy, errorText: failure, onClose: () => setDialog(null) };

  return (
    <div
      ref={keepClear}
      data-page-foot=""
      className="sticky bottom-0 z-1 flex flex-wrap items-center gap-3 border-trovela-creme border-t bg-white px-4 py-3 shadow-float"
    >
      <p className="me-auto text-sm">
        {t("outstanding")} <strong className="font-semibold tabular-nums">{money(sumOf(payable))}</strong>
      </p>
      {hasTickedAll && selectable.length > payable.length && (
        <Button variant="ghost" size="chat" onClick={() => onSelect(new Set(selectable.map(({ id }) => id)))}>
          {`${t("list.selectAll")} (${selectable.length})`}
        </Button>
      )}
      <Button variant="secondary" size="chat" onClick={onClear}>
        {t("cancel")}
      </Button>
      {remindable.length > 0 && (
        <Button variant="outline" size="chat" onClick={() => open("reminder")}>
          {`${t("reminders.sendMany")} (${remindable.length})`}
        </Button>
      )}
      <Button size="chat" onClick={() => open("payment")}>
        {`${t("recordPayment")} (${payable.length})`}
      </Button>

      {dialog === "reminder" && (
        <InvoiceActionDialog
          {...shared}
          title={t("reminders.sendMany")}
          description={t("reminders.sendManyConsequence")}
          confirmLabel={t("reminders.send")}
          onConfirm={() =>
            run(remindable, ({ id: invoiceId, reminderLevel }) =>
              remind.mutateAsync({ invoiceId, reminderLevel, note: note.trim() }),
            )
          }
        >
          <InvoiceChoices
            invoices={remindable}
            describe={({ reminderLevel }) => t(`reminders.levels.${reminderLevelKey(reminderLevel + 1)}`)}
          />
          <ReminderNoteField value={note} onChange={setNote} />
        </InvoiceActionDialog>
      )}
      {dialog === "payment" && (
        <InvoiceActionDialog
          {...shared}
          title={t("recordPayment")}
          description={t("paymentConsequence")}
          confirmLabel={t("recordPayment")}
          onConfirm={() =>
            run(payable, (invoice) =>
              pay.mutateAsync({
                invoiceId: invoice.id,
                paidCents: invoice.paidCents,
                amountCents: outstandingCents(invoice),
                paymentDate,
                reference: reference.trim(),
              }),
            )
          }
        >
          <p className="flex justify-between text-sm">
            <span className="text-trovela-grey">{t("amount")}</span>
            <strong className="font-semibold tabular-nums">{money(sumOf(payable))}</strong>
          </p>
          <InvoiceChoices invoices={payable} describe={({ draft }) => draft?.customer?.legalName ?? ""} />
          <DateField
            size="sm"
            label={t("paymentDate")}
            value={paymentDate}
            max={today}
            required
            onChange={setPaymentDate}
          />
          <ReferenceField value={reference} onChange={setReference} />
        </InvoiceActionDialog>
      )}
    </div>
  );
}

type InvoiceChoicesProps = { invoices: readonly FleetInvoice[]; describe: (invoice: FleetInvoice) => string };

/**
 * Lists what a confirmation will affect, with the outstanding amount of each invoice. The caller
 * supplies the middle column: the next reminder level or the customer's name.
 */
function InvoiceChoices({ invoices, describe }: InvoiceChoicesProps) {
  const { money } = useInvoiceFormats();
  return (
    <ul className="thin-scrollbar max-h-48 overflow-y-auto rounded-lg border border-trovela-creme text-sm [&>*+*]:border-trovela-creme [&>*+*]:border-t">
      {invoices.map((invoice) => (
        <li key={invoice.id} className="flex items-center gap-3 px-3 py-2">
          <span className="font-medium">{invoiceLabel(invoice)}</span>
          <span className="min-w-0 flex-1 truncate text-trovela-grey">{describe(invoice)}</span>
          <span className="tabular-nums">{money(outstandingCents(invoice))}</span>
        </li>
      ))}
    </ul>
  );
}
