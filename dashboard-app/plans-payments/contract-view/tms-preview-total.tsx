/*
 * Shows the net total of an invoice preview and opens its lines in a popover. Each line gets its
 * text from tmsLineLabel, which draws on the translated labels built here and on module names from
 * the price list. Amounts are in cents and pass through one formatter, so the total and the lines
 * share a currency. Negative amounts are marked as savings, and the index in each row key keeps
 * two otherwise equal lines apart.
 */
import { formatTmsMoney, type TmsPriceList, tmsLineLabel, tmsModuleDisplayName } from "#app/plans-payments/contract";
import type { TmsInvoicePreview } from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsUsageMeter } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { PriceBreakdownPopover } from "#ui/overlays";

type TmsPreviewTotalProps = { preview: TmsInvoicePreview; priceList: TmsPriceList; label: string };

/** What an invoice would come to, with its lines behind a small button. */
export function TmsPreviewTotal({ preview, priceList, label }: TmsPreviewTotalProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.month");
  const locale = useLocale();
  // An empty currency in the preview falls back to that of the price list.
  const money = (cents: bigint) => formatTmsMoney(cents, preview.currency || priceList.currency, locale);
  const labels = {
    disposition: (orders: number) => t("lineDisposition", { orders }),
    proofOnly: (proofs: number) => t("lineProofOnly", { proofs }),
    // Days above 0 are written out with the length of the month, such as 10 of 30; with 0 the name
    // stands alone.
    module: (name: string, days: number, monthDays: number) =>
      days > 0 ? t("lineModuleDays", { name, days, monthDays }) : name,
    usage: (meter: TmsUsageMeter, count: number) =>
      t("lineUsage", { meter: meter === TmsUsageMeter.AI_REQUEST ? t("meterAiRequest") : t("meterEcmr"), count }),
    annualDiscount: t("lineAnnualDiscount"),
  };
  return (
    <span className="inline-flex items-center gap-1 tabular-nums">
      {money(preview.netTotalCents)}
      <PriceBreakdownPopover
        label={label}
        side="bottom"
        align="start"
        size="sm"
        rows={preview.lines.map((line, index) => ({
          key: [line.kind, line.moduleId, line.meter, index].join(":"),
          label: tmsLineLabel(line, labels, (id) => tmsModuleDisplayName(priceList, id, locale)),
          value: money(line.amountCents),
          tone: line.amountCents < 0n ? "saving" : undefined,
        }))}
        total={{ label: t("totalNet"), value: money(preview.netTotalCents) }}
      />
    </span>
  );
}
