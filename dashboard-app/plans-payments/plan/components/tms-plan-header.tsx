/*
 * Sums up the contract in a card: its path, a headline with the free time or the price, progress,
 * and a link to the checkout while that is open. The component gathers days, texts and price and
 * passes them to tmsCommitmentHeadline, which picks what to show for the commitment status. The
 * fee is worked out from the selection by tmsFeeBreakdown, and the same result feeds both the
 * price text and the popover, so the two agree. Nothing is changed from here.
 */
import {
  formatTmsDate,
  formatTmsMoney,
  isTmsCheckoutOpen,
  isTmsProofOnly,
  TMS_PLAN_CHECKOUT_PATH,
  type TmsContractSelection,
  type TmsPriceList,
  tmsCommitmentStatus,
  tmsDateOf,
  tmsDaysLeft,
  tmsPricingTerm,
} from "#app/plans-payments/contract";
import { DashboardLink, useNow } from "#app/runtime";
import type { GetTmsUsageResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, buttonVariants, Progress } from "#ui/foundation";
import { tmsCommitmentHeadline } from "../rules/commitment-headline";
import { tmsFeeBreakdown } from "../rules/fee-breakdown";
import { TmsFeeBreakdown } from "./tms-fee-breakdown";

type TmsPlanHeaderProps = {
  contract: TmsContract;
  priceList: TmsPriceList;
  usage: GetTmsUsageResponse | undefined;
  selection: TmsContractSelection | undefined;
};

/** Where the fleet stands: how long it is free, or what it pays. */
export function TmsPlanHeader({ contract, priceList, usage, selection }: TmsPlanHeaderProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract");
  const tHeader = useTranslations("fleetPlan.header");
  const locale = useLocale();
  const now = useNow();
  const isProofOnly = isTmsProofOnly(contract);
  // Only the trial length is read from this, so the progress is measured against the trial of the
  // path the contract is on.
  const offer = isProofOnly ? priceList.proofOnly : priceList.disposition;
  const status = tmsCommitmentStatus(contract);
  const money = (cents: number) => formatTmsMoney(cents, priceList.currency, locale);

  // An estimated number is not a limit the fleet has chosen, so it counts as 0. A selection of 500
  // estimated units is then priced and described by use, not as "up to 500".
  const units = selection && !selection.estimated ? selection.units : 0;
  const isIndividual = selection?.individual ?? false;
  // Computed for each contract, also where it isn't shown: proof-only and individual contracts
  // take their price text from elsewhere and get no popover.
  const breakdown = tmsFeeBreakdown(priceList, {
    units,
    moduleIds: selection?.moduleIds ?? [],
    term: tmsPricingTerm(contract, priceList),
  });
  // Proof-only is tested first, so it shows its unit price even if the selection is marked
  // individual. A total from a chosen limit is worded as a maximum; without a limit it is a plain
  // monthly amount.
  const price = () => {
    if (isProofOnly) return tHeader("perProof", { amount: money(priceList.proofOnly.unitAmountCents) });
    if (isIndividual) return tHeader("individual");
    const amount = money(breakdown.totalCents);
    // A higher limit costs nothing by itself.
    return units > 0 ? tHeader("upToPrice", { amount }) : t("checkout.amountPerMonth", { amount });
  };
  // Both the usage and its projected invoice may be missing, for instance while usage is
  // undefined; the billing text then names no date.
  const issuesAt = usage?.projectedInvoice?.issuesAt;
  // All texts are prepared here whatever the status, so the rule needs no locale or price list of
  // its own. The price detail is left out for proof-only and individual contracts, where no order
  // limit explains the price.
  const header = tmsCommitmentHeadline(status, t, {
    freeDays: tmsDaysLeft(contract.trialEndsAt, now),
    trialDays: offer.trialDays,
    // A missing day becomes an empty string, so the rule can format without checking first.
    formatDay: (day) => (day ? formatTmsDate(day, locale, "long") : ""),
    after: tHeader("after"),
    without: tHeader("without"),
    uncommitted: tHeader("uncommitted"),
    price: price(),
    priceDetail:
      isProofOnly || isIndividual
        ? undefined
        : units > 0
          ? tHeader("upTo", { units: units.toLocaleString(locale) })
          : tHeader("byUse"),
    billing: issuesAt ? tHeader("nextInvoice", { date: formatTmsDate(issuesAt, locale, "long") }) : tHeader("invoice"),
    freeUntil: tmsDateOf(contract.trialEndsAt),
  });

  return (
    <section
      aria-label={t("summaryLabel")}
      className="flex flex-col gap-5 rounded-2xl border border-trovela-creme bg-white p-6 md:flex-row md:items-center"
    >
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-2 text-sm text-trovela-grey">
          {isProofOnly ? tHeader("proofOnly") : t("pathDisposition")}
          {header.chip && <Badge variant="info">{header.chip}</Badge>}
        </p>
        {status.kind === "committed" && !isProofOnly && !isIndividual ? (
          <TmsFeeBreakdown breakdown={breakdown} priceList={priceList} className="mt-1 font-semibold text-2xl">
            {header.headline}
          </TmsFeeBreakdown>
        ) : (
          <p className="mt-1 font-semibold text-2xl">{header.headline}</p>
        )}
        {header.progress !== undefined && (
          <Progress aria-label={t("freeStartChip")} value={header.progress} className="mt-3 max-w-md" />
        )}
        {header.detail && <p className="mt-2 text-sm">{header.detail}</p>}
        {header.note && <p className="mt-1 text-sm text-trovela-grey">{header.note}</p>}
      </div>
      {isTmsCheckoutOpen(contract.state) && (
        <DashboardLink href={TMS_PLAN_CHECKOUT_PATH} className={buttonVariants({ size: "sm", className: "px-5" })}>
          {t("checkout.title")}
        </DashboardLink>
      )}
    </section>
  );
}
