/*
 * Shows a short list of an account's invoices, with a link to each one and to the invoice page
 * filtered by that account. The outer component checks the member's roles and mounts the inner one
 * only if they allow billing, so the invoice query is not even set up for others. The inner one
 * chooses between error, loading, empty and list from the state of that query.
 */
import { mapFleetInvoiceError, useFleetInvoiceList } from "#app/billing/invoices";
import { DashboardLink, formatMoney } from "#app/runtime";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { useLocale, useTranslations } from "#ui/environment";

/**
 * Upper limit of rows; the link in the header leads to the rest.
 */
const SHOWN = 5;

type CrmOpenInvoicesSectionProps = { organizationId: string; accountId: string };

/** The latest invoices to a business partner, for those who may see invoices. */
export function CrmOpenInvoicesSection(props: CrmOpenInvoicesSectionProps) {
  const { roles } = useActiveMemberRoles();
  return canManageFleetBillingFromRoles(roles) && <LatestInvoices {...props} />;
}

function LatestInvoices({ organizationId, accountId }: CrmOpenInvoicesSectionProps) {
  const t = useTranslations("fleetInvoices");
  const locale = useLocale();
  const list = useFleetInvoiceList(organizationId, { crmAccountId: accountId });
  // Only the first page is read and its order is kept: a page of 20 gives 5 rows, a page of 3
  // gives 3. Without data this is an empty list, and the markup asks isPending whether that means
  // loading or no invoices. The error text needs missing data as well, so a failed refetch leaves
  // the rows standing.
  const invoices = list.data?.pages[0]?.invoices.slice(0, SHOWN) ?? [];
  return (
    <section className="flex flex-col gap-3 border-trovela-creme border-t pt-5 text-sm">
      <header className="flex items-center justify-between gap-3">
        <h3 className="font-semibold">{t("title")}</h3>
        <DashboardLink href={`/fleet/invoices?customer=${encodeURIComponent(accountId)}`} className="underline">
          {t("openInvoices")}
        </DashboardLink>
      </header>
      {list.error && !list.data ? (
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
                <span className="tabular-nums">{formatMoney(grossTotalCents, "EUR", locale)}</span>
              </DashboardLink>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
