/*
 * Splits an organization's invoices into those that wait for payment and all others, and renders
 * each group as its own section. One read feeds both groups, and a second read supplies the files,
 * which are matched to invoices by id. Every row gets the same download object, so a failed
 * download is reported once, below the second section. That second section is shown in each state,
 * since it also carries the credit balance, the loading or failure notice and the empty text.
 */
import { formatTmsMoney, isTmsInvoiceToPay } from "#app/plans-payments/contract";
import { TMS_CARD_LIST_CLASS } from "#app/plans-payments/contract-view";
import { useTmsInvoiceDownload, useTmsInvoiceFiles, useTmsInvoices } from "#app/plans-payments/invoice-data";
import { NotRead } from "#app/runtime/reading";
import type { TmsInvoice } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { TmsInvoiceItem } from "./tms-invoice-item";

type TmsInvoiceListProps = { organizationId: string; creditBalanceCents: bigint; currency: string };

/** The invoices that wait for the fleet, then all others. */
export function TmsInvoiceList({ organizationId, creditBalanceCents, currency }: TmsInvoiceListProps) {
  const t = useTranslations("billingPage.tmsInvoices");
  const locale = useLocale();
  const query = useTmsInvoices(organizationId);
  const { data } = query;
  const { files } = useTmsInvoiceFiles(organizationId);
  const download = useTmsInvoiceDownload();
  // While nothing has been read this is empty, so both groups are empty too. The empty text below
  // therefore also tests data, or it would show during loading.
  const invoices = data?.invoices ?? [];
  const toPay = invoices.filter(({ status }) => isTmsInvoiceToPay(status));
  // The exact opposite of the filter above, so each invoice lands in one group and none is lost or
  // shown twice.
  const others = invoices.filter(({ status }) => !isTmsInvoiceToPay(status));
  // Called once per group. An invoice without files gets an empty array, so the item need not
  // handle undefined.
  const list = (shown: readonly TmsInvoice[]) => (
    <ul className={TMS_CARD_LIST_CLASS}>
      {shown.map((invoice) => (
        <TmsInvoiceItem key={invoice.id} invoice={invoice} files={files.get(invoice.id) ?? []} download={download} />
      ))}
    </ul>
  );
  const heading = "mb-3 font-semibold text-lg";

  return (
    <>
      {toPay.length > 0 && (
        <section aria-labelledby="tms-invoices-to-pay">
          <h3 id="tms-invoices-to-pay" className={heading}>
            {t("toPayTitle")}
          </h3>
          {list(toPay)}
        </section>
      )}
      <section aria-labelledby="tms-invoices">
        <h3 id="tms-invoices" className={heading}>
          {t("title")}
        </h3>
        {creditBalanceCents > 0n && (
          <p className="mb-3 text-sm">
            {t("credit", { amount: formatTmsMoney(creditBalanceCents, currency, locale) })}
          </p>
        )}
        {!query.data && (
          <NotRead
            of={query}
            inline
            failed={t("loadFailed")}
            waiting={<Skeleton className="h-24 w-full rounded-2xl" />}
          />
        )}
        {data && others.length === 0 && (
          <p className="text-sm text-trovela-grey">{toPay.length > 0 ? t("noOthers") : t("empty")}</p>
        )}
        {others.length > 0 && list(others)}
        {download.failed && (
          <p role="alert" className="mt-3 text-destructive text-sm">
            {t("downloadFailed")}
          </p>
        )}
      </section>
    </>
  );
}
