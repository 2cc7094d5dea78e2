/*
 * Lays out the invoicing settings as a column of cards: the switch, the open setup steps if there
 * are some, the issuer with the payee's bank details, and the reminders. The setup list and the
 * payee's edit button share one set of fixes, so both work with the drawers rendered at the end.
 * Settings and setup come from the caller, while the switch takes no props and reads its own data.
 */
import { formatIban } from "#app/plans-payments/iban";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import type { FleetInvoiceSettings, FleetInvoiceSetup } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { useInvalidateFleetInvoices } from "../data/use-fleet-invoices";
import { fleetInvoiceSetupItems } from "../rules/invoice-setup";
import { DocumentIssuerCard } from "./document-issuer-card";
import { FleetInvoiceReminderSettings } from "./fleet-invoice-reminder-settings";
import { FleetInvoiceSetupList } from "./fleet-invoice-setup";
import { FleetInvoicingToggle } from "./fleet-invoicing-toggle";
import { useFleetInvoiceSetupFixes } from "./use-fleet-invoice-setup-fixes";

type FleetInvoicingSettingsProps = {
  organizationId: string;
  settings: FleetInvoiceSettings;
  setup: FleetInvoiceSetup | undefined;
};

/** How the fleet writes invoices: whether at all, who it is on paper, where customers pay, how they are reminded. */
export function FleetInvoicingSettings({ organizationId, settings, setup }: FleetInvoicingSettingsProps) {
  const t = useTranslations("fleetInvoices");
  // Goes to the issuer card as onChanged, because that card is not driven by the fixes below.
  const invalidate = useInvalidateFleetInvoices(organizationId);
  // Called once for the whole page: a second call would bring a second set of handlers and
  // drawers. The payee's button asks for the "bank" fix directly, so it is there even when no
  // setup step is open.
  const fixes = useFleetInvoiceSetupFixes({ organizationId, settings, setup });
  const items = setup ? fleetInvoiceSetupItems(setup) : [];
  const card = "rounded-2xl border border-trovela-creme bg-white p-6";
  // The payee row depends on the settings alone: without an IBAN it shows the "missing" text in
  // place of name and account. A payment term of 0 is shown as 14 days, while a term of 30 stays
  // 30.
  return (
    <div className="flex flex-col gap-4">
      <section className={card}>
        <FleetInvoicingToggle />
      </section>
      {items.length > 0 && (
        <section aria-label={t("setup.title")} className={card}>
          <h2 className="font-semibold text-lg">{t("setup.title")}</h2>
          <FleetInvoiceSetupList items={items} fixes={fixes} />
        </section>
      )}
      <DocumentIssuerCard onChanged={invalidate}>
        <FleetCompanyDetailRow
          label={t("payee.title")}
          action={
            <Button variant="outline" size="chat" onClick={() => fixes.fix("bank")}>
              {t("payee.edit")}
            </Button>
          }
        >
          {settings.payeeIban ? (
            <>
              <p className="font-medium">{settings.payeeName}</p>
              <p className="text-trovela-grey tabular-nums">{formatIban(settings.payeeIban)}</p>
            </>
          ) : (
            <p>{t("payee.missing")}</p>
          )}
          <p className="text-trovela-grey">{t("payee.term", { days: settings.paymentTermDays || 14 })}</p>
        </FleetCompanyDetailRow>
      </DocumentIssuerCard>
      <FleetInvoiceReminderSettings organizationId={organizationId} settings={settings} />
      {fixes.drawers}
    </div>
  );
}
