/*
 * Builds the usage page of a contract. TmsContractPage hands over the contract and its price list,
 * and the overview then reads usage and invoices for the contract's organization side by side.
 * Each block depends on its own data, so the header, the cap and the history can appear while the
 * month is still loading or has failed.
 */
import { lazy, Suspense } from "react";
import { formatTmsMonth, isTmsProofOnly, type TmsPriceList, useTmsUsage } from "#app/plans-payments/contract";
import { TMS_CARD_LIST_CLASS, TmsContractPage } from "#app/plans-payments/contract-view";
import { useTmsInvoices } from "#app/plans-payments/invoice-data";
import { NotRead } from "#app/runtime/reading";
import { FleetTabHeader } from "#app/runtime/records";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { TmsAiCapRow } from "./tms-ai-cap-row";
import { TmsUsageMonthCard } from "./tms-usage-month-card";

/**
 * React's lazy expects a module with a default export, so the named one is wrapped. The chart's
 * code is fetched only when the history is first rendered, which needs at least one invoice.
 */
const TmsInvoiceHistory = lazy(async () => ({ default: (await import("./tms-invoice-history")).TmsInvoiceHistory }));

/** What a fleet's contract has used and cost in the running month. */
export const FleetTmsUsageSection = () => (
  <TmsContractPage none={null}>
    {(contract, priceList) => <TmsUsageOverview contract={contract} priceList={priceList} />}
  </TmsContractPage>
);

type TmsUsageOverviewProps = { contract: TmsContract; priceList: TmsPriceList };

function TmsUsageOverview({ contract, priceList }: TmsUsageOverviewProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract");
  const locale = useLocale();
  const { organizationId } = contract;
  const usage = useTmsUsage(organizationId);
  // Loading and failure both count as no invoices: the history section is then missing, without a
  // notice of its own.
  const invoices = useTmsInvoices(organizationId).data?.invoices ?? [];
  // Reaches further than the card's labels: a proof-only contract gets no section for the
  // assistant's cap either.
  const proofOnly = isTmsProofOnly(contract);
  // Undefined until the usage is read, so the header starts with its title alone and gains the
  // month later.
  const month = usage.data?.monthStart;
  const heading = "mb-3 font-semibold text-lg";
  return (
    <div className="flex flex-col parts-8">
      <FleetTabHeader
        title={t("usage.title")}
        description={month && t("month.title", { month: formatTmsMonth(month, locale) })}
      />
      {!usage.data && (
        <NotRead
          of={usage}
          panel
          failed={t("month.loadFailed")}
          waiting={<Skeleton className="h-40 w-full rounded-2xl" />}
        />
      )}
      {usage.data && (
        <TmsUsageMonthCard usage={usage.data} contract={contract} priceList={priceList} proofOnly={proofOnly} />
      )}
      {!proofOnly && (
        <section aria-labelledby="tms-ai-cap">
          <h3 id="tms-ai-cap" className={heading}>
            {t("usage.aiHeading")}
          </h3>
          <dl className={TMS_CARD_LIST_CLASS}>
            <TmsAiCapRow contract={contract} currency={priceList.currency} />
          </dl>
        </section>
      )}
      {invoices.length > 0 && (
        <section aria-labelledby="tms-history">
          <h3 id="tms-history" className={heading}>
            {t("month.history")}
          </h3>
          <Suspense fallback={<Skeleton className="h-45 w-full rounded-2xl" />}>
            <TmsInvoiceHistory invoices={invoices} />
          </Suspense>
        </section>
      )}
    </div>
  );
}
