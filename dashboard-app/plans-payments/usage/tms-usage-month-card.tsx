/*
 * Draws the running month as a total on top and a grid of counters below. summarizeTmsUsage turns
 * the raw usage and the price list into orders, meters and an invoice; the card makes labels of
 * them and hands each counter to TmsUsageStat, the meters by way of TmsMeterStat. The formatters
 * are built once in the card and passed down, so all counters share one locale and currency.
 */
import {
  formatTmsDate,
  formatTmsMoney,
  formatTmsMonth,
  isFreeTmsTier,
  summarizeTmsUsage,
  type TmsMeterSummary,
  type TmsPriceList,
  type TmsTierView,
  tmsGaugePercent,
} from "#app/plans-payments/contract";
import { TMS_TEXT_RESET_CLASS, TmsPreviewTotal } from "#app/plans-payments/contract-view";
import type { GetTmsUsageResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { cn, Progress } from "#ui/foundation";

type TmsUsageMonthCardProps = {
  usage: GetTmsUsageResponse;
  contract: Pick<TmsContract, "aiOverageCapCents">;
  priceList: TmsPriceList;
  proofOnly: boolean;
};

/** The running month: what it has cost so far, and what was counted. */
export function TmsUsageMonthCard({ usage, contract, priceList, proofOnly }: TmsUsageMonthCardProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.month");
  const locale = useLocale();
  const summary = summarizeTmsUsage(usage, priceList, proofOnly);
  // Chosen with ||, so an empty currency on the invoice also falls back on the price list's.
  const currency = summary.invoice?.currency || priceList.currency;
  const format: Formats = {
    count: (units) => units.toLocaleString(locale),
    money: (cents) => formatTmsMoney(cents, currency, locale),
    // Undefined stays undefined, so the line leaves the amount out. An amount of 0 is known and
    // does get a text.
    spent: (cents) =>
      cents === undefined ? undefined : t("spent", { amount: formatTmsMoney(cents, currency, locale) }),
  };

  // Words the price of an order tier. Both bounds are inclusive: a free tier from 1 to 50 gives 50
  // - 1 + 1 = 50 free units. Without an upper bound, a free tier is just called free.
  const tierPriceLabel = (tier: TmsTierView, withBound: boolean): string => {
    const { fromUnits, flatCents, unitCents } = tier;
    // The next tier is announced by where it starts, so its end is left out.
    const to = withBound ? tier.toUnits : undefined;
    if (isFreeTmsTier(tier)) return to ? t("freeUnits", { count: to - fromUnits + 1 }) : t("tierFree");
    // Has to come before the check for a flat price alone, which would match too and hide the
    // price per unit.
    if (flatCents > 0 && unitCents > 0) {
      return t("tierFlatUnit", { flat: format.money(flatCents), unit: format.money(unitCents) });
    }
    if (flatCents > 0) {
      const amount = format.money(flatCents);
      return to ? t("tierFlatUpTo", { amount, to: format.count(to) }) : t("tierFlat", { amount });
    }
    // Neither free nor flat, so only the price per unit is left to name.
    return t(proofOnly ? "tierUnitProof" : "tierUnit", { amount: format.money(unitCents) });
  };

  const { orders, invoice, meters } = summary;
  const { tier, nextTier } = orders;
  // With a next tier from 51, the line names 51 and that tier's price. In the last tier there is
  // none, and the line disappears.
  const next =
    nextTier && t("tierFrom", { from: format.count(nextTier.fromUnits), price: tierPriceLabel(nextTier, false) });
  const title = usage.monthStart && t("title", { month: formatTmsMonth(usage.monthStart, locale) });

  return (
    <section
      aria-label={title}
      className={cn(TMS_TEXT_RESET_CLASS, "flex flex-col gap-6 rounded-2xl border border-trovela-creme bg-white p-6")}
    >
      <div>
        <p className="text-sm text-trovela-grey">{t("soFar")}</p>
        <p className="mt-1 font-semibold text-3xl">
          {usage.projectedInvoice ? (
            <TmsPreviewTotal preview={usage.projectedInvoice} priceList={priceList} label={t("breakdown")} />
          ) : (
            format.money(0)
          )}
        </p>
        <p className="mt-1 text-sm text-trovela-grey">
          {invoice?.issuesAt
            ? t("invoiceOn", { date: formatTmsDate(invoice.issuesAt, locale, "long") })
            : t("nothingBilled")}
        </p>
      </div>
      <div className="grid gap-6 border-trovela-creme border-t pt-6 sm:grid-cols-2 lg:grid-cols-3">
        <TmsUsageStat
          label={proofOnly ? t("proofs") : t("orders")}
          value={format.count(orders.units)}
          lines={[[tier && tierPriceLabel(tier, true), format.spent(orders.spentCents)], [next]]}
        />
        {meters.map((meter) => (
          <TmsMeterStat key={meter.meter} meter={meter} capCents={Number(contract.aiOverageCapCents)} format={format} />
        ))}
      </div>
    </section>
  );
}

type Formats = {
  count: (units: number) => string;
  money: (cents: number) => string;
  /**
   * Takes undefined so that callers needn't check whether an amount is known.
   */
  spent: (cents: number | undefined) => string | undefined;
};

type TmsMeterStatProps = { meter: TmsMeterSummary; capCents: number; format: Formats };

/**
 * Words one meter, with two kinds of line. For ai_request the first line holds the included units
 * and the cap, and the amount spent follows on a second line only if it isn't 0. Other meters name
 * the price of one unit and the amount spent, even 0, right on the first line.
 */
function TmsMeterStat({
  meter: { meter, units, includedUnits, price, spentCents },
  capCents,
  format,
}: TmsMeterStatProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.month");
  const isAi = meter === "ai_request";
  // With 0 included units this is the number 0, not a text; the lines below turn it into
  // undefined, and the gauge is left out.
  const included = includedUnits && t("included", { included: includedUnits });
  // The label speaks of a single unit, so a price for a larger batch, say perUnits 100, isn't
  // shown. The check also tells TypeScript that price is there.
  const isPricedEach = !isAi && price?.perUnits === 1;
  return (
    <TmsUsageStat
      label={isAi ? t("meterAiRequest") : t("meterEcmr")}
      value={format.count(units)}
      gauge={includedUnits ? { units, limit: includedUnits, limitText: format.count(includedUnits) } : undefined}
      lines={[
        [
          included || undefined,
          isAi && capCents > 0 ? t("cap", { cap: format.money(capCents) }) : undefined,
          isPricedEach ? t("ecmrPrice", { amount: format.money(price.amountCents) }) : undefined,
          isAi ? undefined : format.spent(spentCents),
        ],
        [isAi && spentCents ? format.spent(spentCents) : undefined],
      ]}
    />
  );
}

type TmsUsageStatProps = {
  label: string;
  value: string;
  /**
   * The limit sets the bar, while limitText is the same number formatted for reading. Without a
   * gauge the value stands alone.
   */
  gauge?: { units: number; limit: number; limitText: string } | undefined;
  /**
   * Each inner array becomes one line of joined facts; undefined facts drop out, and a line with
   * none left isn't rendered.
   */
  lines: (string | undefined)[][];
};

/**
 * The text of a line is also its React key, so the lines of one counter must differ from each
 * other.
 */
function TmsUsageStat({ label, value, gauge, lines }: TmsUsageStatProps) {
  return (
    <div className="text-sm">
      <p className="text-trovela-grey">{label}</p>
      <p className="mt-1 font-semibold text-2xl tabular-nums">
        {value}
        {gauge && <span className="font-normal text-base text-trovela-grey"> / {gauge.limitText}</span>}
      </p>
      {gauge && <Progress aria-label={label} value={tmsGaugePercent(gauge)} className="my-2" />}
      {lines
        .map((parts) => joinFacts(parts))
        .filter(Boolean)
        .map((line) => (
          <p key={line} className="mt-1 text-trovela-grey">
            {line}
          </p>
        ))}
    </div>
  );
}
