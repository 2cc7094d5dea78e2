/*
 * Draws the closing figures of an invoice draft, and the address and format it is sent in. Amounts
 * arrive already calculated in totals; the one sum made here is the tax per rate, gathered from
 * the lines.
 */
import type { FleetInvoiceDraft } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { EInvoiceFormat } from "#sdk/gen/payments/v1/payments_common_pb";
import type { InvoiceTotals } from "#sdk/invoicing";
import { useLocale, useTranslations } from "#ui/environment";
import { useInvoiceFormats } from "../data/use-invoice-formats";

type InvoiceSummaryProps = { draft: FleetInvoiceDraft; totals: InvoiceTotals };

/** What an invoice comes to: net, the VAT of each rate, and the sum to pay. */
export function InvoiceSummary({ draft, totals }: InvoiceSummaryProps) {
  const t = useTranslations("fleetInvoices");
  const locale = useLocale();
  const { money } = useInvoiceFormats();
  // Tax in cents by rate. A Map keeps insertion order, so rates are listed as they first appear in
  // the draft.
  const taxByRate = new Map<number, bigint>();
  draft.lines.forEach(({ taxRateBps }, index) => {
    // Lines and their totals are matched by position, so both lists must be in the same order. Two
    // lines at 1900 with 190n and 380n of tax give one entry of 570n. A line without a total adds
    // 0n.
    taxByRate.set(taxRateBps, (taxByRate.get(taxRateBps) ?? 0n) + (totals.lines[index]?.tax ?? 0n));
  });
  // Net comes first, then the rates above zero; a rate of 0 gets no row. Rates are in hundredths
  // of a percent, so 1900 is shown as 19 in the user's number format.
  const rows = [
    { label: t("editor.net"), cents: totals.net },
    ...[...taxByRate]
      .filter(([bps]) => bps > 0)
      .map(([bps, cents]) => ({
        label: `${t("editor.vatTotal")} ${t("editor.rate", { rate: new Intl.NumberFormat(locale).format(bps / 100) })}`,
        cents,
      })),
  ];
  return (
    <dl className="text-sm tabular-nums">
      {rows.map(({ label, cents }) => (
        <div key={label} className="flex justify-between gap-3 py-1">
          <dt className="text-trovela-grey">{label}</dt>
          <dd>{money(cents, draft.currency)}</dd>
        </div>
      ))}
      <div className="mt-3 border-trovela-creme-dark border-t pt-4">
        <dt className="text-trovela-grey">{t("total")}</dt>
        <dd className="font-semibold text-3xl">{money(totals.gross, draft.currency)}</dd>
      </div>
    </dl>
  );
}

/** Where the invoice goes, and as what. */
export function InvoiceRecipient({ customer }: Pick<FleetInvoiceDraft, "customer">) {
  const t = useTranslations("fleetInvoices");
  // False without a customer too, but the format line is then left out altogether.
  const isStructured = customer?.format === EInvoiceFormat.XRECHNUNG;
  return (
    <section className="wrap-anywhere text-sm">
      <h3 className="mb-2 font-semibold text-caps text-trovela-grey uppercase">{t("editor.sentTo")}</h3>
      <p>{customer?.email || t("editor.noEmail")}</p>
      {customer && <p className="text-trovela-grey">{isStructured ? t("formatStructured") : t("formatPdf")}</p>}
    </section>
  );
}
