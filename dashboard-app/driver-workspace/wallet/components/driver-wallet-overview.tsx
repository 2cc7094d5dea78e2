/*
 * Shows a driver's balance, what is pending, what he earned in a chosen month, and the activity
 * behind it. The billing status supplies the account id, which goes with the user, organization
 * and month into one wallet hook; the figures, the instant payout offer and the activity list all
 * read from its queries. Whether money is owed switches the first figure and the debt panel.
 * Figures and activity load and fail separately, so one can show while the other offers a retry.
 */
import { useQuery } from "@tanstack/react-query";
import { Wallet } from "lucide-react";
import { type ReactNode, useState } from "react";
import { MonthSelect, monthLabel, recentMonths, type StatementMonth } from "#app/billing/earnings";
import { MarketplaceDebtPaymentPanel } from "#app/billing/wallet";
import { formatMoney, platformDate, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { EmptyState, LoadFailure } from "#ui/tables";
import { useDriverBillingStatus } from "../data/driver-billing-status";
import { driverPayoutSetupQuery } from "../data/driver-payout-setup-query";
import { useDriverWalletData } from "../data/use-driver-wallet-data";
import { payoutWeekdayLabel } from "../rules/earnings-activity";
import { isPayoutSetupPending } from "../rules/payout-readiness";
import { DriverOnboardingProgressCard } from "./driver-onboarding-progress-card";
import { EarningsActivityRow } from "./earnings-activity-row";
import { InstantPayoutOffer } from "./instant-payout-offer";

const MONTHS = 12;

/** What a driver can be paid now, what comes next, and how it was earned. */
export function DriverWalletOverview({ onPayoutSetup }: { onPayoutSetup: () => void }) {
  const t = useTranslations("driverWalletPage");
  const tEarnings = useTranslations("earningsScreen");
  const locale = useLocale();
  const session = useSession().data;
  const userId = session?.user.id ?? "";
  const organizationId = session?.session.activeOrganizationId ?? "";
  const status = useDriverBillingStatus();
  // Empty when no account is known, and then no instant payout is offered.
  const accountId = status.accountId ?? "";
  // Worked out once when the page opens. The choices and the comparison with months[0] below
  // therefore stay in step, even if the month turns meanwhile.
  const [months] = useState(() => recentMonths(platformDate(), MONTHS));
  // The newest month is preselected. The fixed value serves only an empty list, which the type of
  // months[0] has to allow for.
  const [month, setMonth] = useState<StatementMonth>(months[0] ?? "month:2026-01");
  const setup = useQuery(driverPayoutSetupQuery(organizationId)).data;
  // The first month in the list is sent as "current-month"; an earlier one goes under its own
  // value, in the form "month:2026-01".
  const wallet = useDriverWalletData({
    userId,
    organizationId,
    accountId,
    // The month that runs moves on by itself.
    period: month === months[0] ? "current-month" : month,
  });
  const { overview } = wallet;
  // Not held back by isMonthLoaded: the balances stay on screen while another month loads, and
  // only the earned figure returns to its skeleton.
  const ledger = overview.data?.ledger;
  // Until another month has loaded, the former one's figures must not stand under its name.
  const isMonthLoaded = overview.data !== undefined && !overview.isPlaceholderData;
  const summary = overview.data?.earningsSummary;
  // Takes both kinds of integer, as some amounts may be bigint, and makes them a number for
  // formatting. That is exact up to 2^53 - 1 cents.
  const money = (cents: number | bigint) => formatMoney(Number(cents), ledger?.currency, locale);
  // False while the ledger is missing. When true, the first figure shows the debt in place of the
  // balance, the payout day and instant payout disappear, and the debt panel is enabled.
  const isOwing = (ledger?.amountOwedCents ?? 0) > 0;
  // A total that is missing counts as 0. With 1500 pending and 500 in transit the card says that
  // 2000 cents are on their way; at 0 the line is left out.
  const { pending = 0, in_transit: inTransit = 0 } = overview.data?.payoutTotals ?? {};
  // May come back empty, in which case no weekly payout day is mentioned.
  const weekday = payoutWeekdayLabel(status.payoutScheduleInterval, status.payoutScheduleWeeklyDay, locale);

  // A failed overview replaces the three figures only; onboarding, the debt panel and the activity
  // stay. Amounts are passed as undefined or false until they are known, while a loaded month
  // without a summary is shown as zero money and 0 orders.
  return (
    <div className="flex flex-col gap-4">
      <DriverOnboardingProgressCard
        onPayoutSetup={onPayoutSetup}
        hasPayoutSetupPending={isPayoutSetupPending(setup, status)}
      />
      {hasFailedToLoad(overview) ? (
        <LoadFailure panel message={t("loadFailed")} onRetry={wallet.refresh} />
      ) : (
        <div className="grid gap-4 lg:grid-cols-[1.4fr_1fr_1fr]">
          <Figure
            label={isOwing ? tEarnings("amountOwed") : tEarnings("availableBalance")}
            amount={ledger && money(isOwing ? ledger.amountOwedCents : ledger.payoutAvailableCents)}
          >
            {pending + inTransit > 0 && <p>{t("onItsWay", { amount: money(pending + inTransit) })}</p>}
            {weekday && !isOwing && <p>{t("everyWeek", { weekday })}</p>}
            {isOwing && ledger && ledger.debtLimitCents > 0 && (
              <p>
                {tEarnings(ledger.marketplaceWorkPaused ? "debtLimitReached" : "debtLimitHint", {
                  limit: money(ledger.debtLimitCents),
                })}
              </p>
            )}
            {!isOwing && accountId && (
              <InstantPayoutOffer
                quote={wallet.quote.data}
                pendingAttempt={wallet.pendingAttempt.data}
                payoutAccountId={accountId}
                userId={userId}
                organizationId={organizationId}
                onAddCard={onPayoutSetup}
                onSuccess={wallet.refresh}
              />
            )}
          </Figure>
          <Figure label={t("pending")} amount={ledger && money(ledger.pendingCents)}>
            <p>{t("pendingHint")}</p>
          </Figure>
          <Figure
            label={`${t("earned")}, ${monthLabel(month, locale)}`}
            amount={isMonthLoaded && money(summary?.netCents ?? 0)}
          >
            {isMonthLoaded && <p>{t("orders", { count: summary?.orderCount ?? 0 })}</p>}
          </Figure>
        </div>
      )}
      <MarketplaceDebtPaymentPanel enabled={isOwing} />
      <section className="rounded-2xl bg-white pb-2">
        <div className="flex items-center justify-between gap-4 px-5 py-4">
          <h2 className="font-semibold text-base">{t("activity")}</h2>
          <MonthSelect label={t("period")} months={months} value={month} onChange={setMonth} />
        </div>
        <ActivityList query={wallet.activity} />
      </section>
    </div>
  );
}

/**
 * Any falsy amount means not known yet. A zero must therefore arrive as formatted text, which is
 * not falsy.
 */
type FigureProps = { label: string; amount: string | false | null | undefined; children?: ReactNode };

/**
 * Draws a skeleton in place of a missing amount. The children are drawn regardless, so a caller
 * has to hold back lines that depend on loaded data.
 */
const Figure = ({ label, amount, children }: FigureProps) => (
  <section className="flex flex-col gap-1 rounded-2xl bg-white p-5 text-sm text-trovela-grey">
    <h2>{label}</h2>
    {amount ? (
      <p className="font-semibold text-2xl text-trovela-navy tabular-nums">{amount}</p>
    ) : (
      <Skeleton className="h-8 w-32" />
    )}
    {children}
  </section>
);

/**
 * Takes the query itself and not just its rows, because it also needs the paging state and the
 * functions to retry and to load more.
 */
function ActivityList({ query }: { query: ReturnType<typeof useDriverWalletData>["activity"] }) {
  const t = useTranslations("driverWalletPage");
  // Joins the pages loaded so far into one list in their order. It is also empty before anything
  // has arrived, so the length proves nothing until the checks for failure and loading have
  // passed.
  const activities = query.data?.pages.flatMap((page) => page.activities) ?? [];
  if (hasFailedToLoad(query))
    return <LoadFailure inline className="p-5" message={t("activityFailed")} onRetry={query.refetch} />;
  // Must come before the check for an empty list, or a driver would be told that he has no
  // activity while it is still loading.
  if (query.isPending) return <Skeleton className="mx-5 mb-3 h-40" />;
  if (activities.length === 0) {
    return <EmptyState icon={Wallet} title={t("activityEmpty")} description={t("activityEmptyHint")} />;
  }
  // When a further page fails, the rows already loaded stay and a retry for that page takes the
  // place of the button. The button is disabled during loading, so a second press does not ask for
  // the page again.
  return (
    <>
      <ul className="[&>*]:border-trovela-creme [&>*]:border-t">
        {activities.map((activity) => (
          <li key={activity.id}>
            <EarningsActivityRow activity={activity} />
          </li>
        ))}
      </ul>
      {query.isFetchNextPageError && (
        <LoadFailure inline className="p-5" message={t("activityFailed")} onRetry={query.fetchNextPage} />
      )}
      {query.hasNextPage && !query.isFetchNextPageError && (
        <Button
          variant="outline"
          size="chat"
          className="mx-5 my-3"
          disabled={query.isFetchingNextPage}
          onClick={() => void query.fetchNextPage()}
        >
          {query.isFetchingNextPage ? t("loadingMore") : t("more")}
        </Button>
      )}
    </>
  );
}
