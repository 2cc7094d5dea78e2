import { mapFleetInvoiceError, useFleetInvoiceList } from "#app/billing/invoices";
import { DashboardLink } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";

const SHOWN = 5;

/** The latest invoices to a business partner. */
export function CrmOpenInvoicesSection({ organizationId, accountId }: { organizationId: string; accountId: string }) {
  const t = useTranslations("fleetInvoices");
  const money = new Intl.NumberFormat(useLocale(), { style: "currency", currency: "EUR" });
  const list = useFleetInvoiceList(organizationId, { crmAccountId: accountId });
  const invoices = list.data?.pages[0]?.invoices.slice(0, SHOWN) ?? [];
  return (
    <section className="flex flex-col gap-3 border-trovela-creme border-t pt-5 text-sm">
      <header className="flex items-center justify-between gap-3">
        <h3 className="font-semibold">{t("title")}</h3>
        <DashboardLink href={`/fleet/invoices?customer=${encodeURIComponent(accountId)}`} className="underline">
          {t("openInvoices")}
        </DashboardLink>
      </header>
      {list.error ? (
        <p role="alert" className="text-destructive">
          {mapFleetInvoiceError(list.error, t)}
        </p>
      ) : invoices.length === 0 ? (
        <p className="text-trovela-grey">{t(list.isPending ? "loading" : "empty")}</p>
      ) : (
        <ul className="flex flex-col">
          {invoices.map(({ id, documentNumber, grossTotalCents }) => (
            <li key={id}>
              <DashboardLink
                href={`/fleet/invoices/${encodeURIComponent(id)}`}
                className="flex justify-between gap-3 rounded-md py-2 hover:underline"
              >
                <span>{documentNumber || t("statuses.draft")}</span>
                <span className="tabular-nums">{money.format(Number(grossTotalCents) / 100)}</span>
              </DashboardLink>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
