/*
 * Shows an invoice's past reminders above a line on why the next one is held back and a button to
 * pause or resume them. The list comes from a query, while the pause state, its reason and the
 * block come from the invoice passed in. Resuming is sent from here at once, but pausing is handed
 * to the parent through onAction. An invoice that is no longer payable keeps its history and loses
 * the hint and the button.
 */
import {
  FleetInvoiceReminderBlock as Block,
  type FleetInvoice,
  type FleetInvoiceSettings,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { fleetInvoiceActions, useFleetInvoiceChange } from "../data/use-fleet-invoice-actions";
import { useFleetInvoiceReminders } from "../data/use-fleet-invoices";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { isPayable, reminderLevelKey } from "../rules/invoice-status";
import { storedInterval } from "../rules/reminder-form";
import type { InvoiceActionKind } from "./invoice-actions";
import { InvoiceErrorAlert } from "./invoice-error-alert";

type InvoiceRemindersProps = {
  organizationId: string;
  invoice: FleetInvoice;
  settings: FleetInvoiceSettings;
  onAction: (kind: InvoiceActionKind) => void;
};

/** How a customer has been reminded of an invoice so far, and what comes next. */
export function InvoiceReminders({ organizationId, invoice, settings, onAction }: InvoiceRemindersProps) {
  const t = useTranslations("fleetInvoices.detail");
  const tLevel = useTranslations("fleetInvoices.reminders.levels");
  const { instant } = useInvoiceFormats();
  const { data: reminders, error } = useFleetInvoiceReminders(organizationId, invoice.id);
  // Used for resuming alone. Its error is shown once the reminders have loaded; until then the
  // alert carries the error of loading them.
  const pause = useFleetInvoiceChange(organizationId, fleetInvoiceActions.setReminderPause);
  const resume = () => pause.mutate({ invoiceId: invoice.id, paused: false, reason: "" });
  const isOpen = isPayable(invoice);
  // Reminders still loading count as none, so a closed invoice shows nothing until its list
  // arrives. The return stands below the hooks because React needs the same hooks to run on every
  // render.
  if (!isOpen && !reminders?.length) return null;

  const pausedText = invoice.collectionPauseReason
    ? t("pausedBecause", { reason: invoice.collectionPauseReason })
    : t("paused");
  // Partial on purpose: a block without an entry gives undefined, and then no hint is drawn.
  const blockTexts: Partial<Record<Block, string>> = {
    [Block.NOT_OVERDUE]: t("blocks.notOverdue"),
    [Block.LIMIT]: t("blocks.limit"),
    [Block.TOO_SOON]: t("blocks.tooSoon", { days: storedInterval(settings.reminders) }),
    [Block.EMAIL_MISSING]: t("blocks.emailMissing"),
  };
  // A pause outranks the block. A paused invoice that is also not overdue shows the pause text.
  const hint = invoice.collectionPaused ? pausedText : blockTexts[invoice.reminderBlock];

  return (
    <section className="flex flex-col gap-2 text-sm">
      <h3 className="font-semibold text-caps text-trovela-grey uppercase">{t("reminders")}</h3>
      {reminders?.length === 0 && <p>{t("noReminders")}</p>}
      <ul className="flex flex-col gap-2">
        {reminders?.map(({ id, level, sentAt, recipient, note }) => (
          <li key={id}>
            <span className="font-medium">{tLevel(`${reminderLevelKey(level)}`)}</span>
            <span className="text-trovela-grey">{` · ${instant(sentAt)} · ${recipient}`}</span>
            {note && <p className="text-trovela-grey">{note}</p>}
          </li>
        ))}
      </ul>
      {isOpen && hint && <p className="text-trovela-grey">{hint}</p>}
      <InvoiceErrorAlert error={reminders ? pause.error : error} />
      {isOpen && (
        <Button
          variant="outline"
          size="chat"
          className="self-start"
          disabled={pause.isPending}
          onClick={() => (invoice.collectionPaused ? resume() : onAction("pause"))}
        >
          {invoice.collectionPaused ? t("resume") : t("pause")}
        </Button>
      )}
    </section>
  );
}
