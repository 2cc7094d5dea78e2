/*
 * Loads the earnings summary of one owner for one month and lays it out as a row of labelled
 * amounts. The query is keyed by organization, owner and month, so a change of one of them loads
 * other figures. Until there is a summary, the component shows a retry, a placeholder or nothing,
 * depending on the state of the query.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { type StatementMonth, statementPeriod } from "#app/billing/earnings";
import { formatMoney, hasFailedToLoad, paymentsTransport, platformDate, useSession } from "#app/runtime";
import type { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";

const wallet = createClient(WalletService, paymentsTransport);

/** The owner is that of the statement beside the figures. */
type MonthFiguresProps = { month: StatementMonth; ownerType: PartyType; ownerId: string };

/** What came in during a month, what was taken off, and what was paid out. */
export function MonthFigures({ month, ownerType, ownerId }: MonthFiguresProps) {
  const t = useTranslations("marketplaceStatements");
  const tEarnings = useTranslations("earningsScreen");
  const locale = useLocale();
  // Belongs in the query key: after a change of organization, the figures cached for the former
  // one are not shown.
  const organizationId = useSession().data?.session.activeOrganizationId;
  const query = useQuery({
    queryKey: ["marketplace-month", organizationId, ownerType, ownerId, month],
    queryFn: async ({ signal }) => {
      const owner = { ownerType, ownerId, currency: "eur" };
      // The day is read when the request goes out and not when the component renders, so a later
      // retry counts from its own day.
      const period = statementPeriod(month, platformDate());
      // Null takes the place of a missing summary, because TanStack Query treats undefined as a
      // failed query.
      return (await wallet.getDriverEarningsSummary({ ...owner, ...period }, { signal })).summary ?? null;
    },
    meta: { silent: true },
  });
  if (hasFailedToLoad(query)) {
    return <LoadFailure inline message={t("figuresFailed")} onRetry={query.refetch} />;
  }
  if (query.isPending) return <Skeleton className="h-14" />;
  const { data: summary } = query;
  // An answer without a summary leaves the place empty; only a failure offers a retry.
  if (!summary) return null;
  const { grossCents, customerFeeCents, tipCents, commissionCents, netCents, payoutCents, currency } = summary;
  const money = (cents: bigint) => formatMoney(cents, currency || "EUR", locale);
  // The gross amount is shown without the customer fee and the tip: 12000 cents with a fee of 1000
  // and a tip of 500 give 10500. The tip gets an entry of its own if there is one, and a
  // commission of 1500 appears as -1500. The net amount comes from the summary and is not added up
  // here.
  const figures = [
    { label: t("orders"), value: String(summary.orderCount) },
    { label: tEarnings("breakdownGrossPaid"), value: money(grossCents - customerFeeCents - tipCents) },
    ...(tipCents > 0n ? [{ label: tEarnings("breakdownTip"), value: money(tipCents) }] : []),
    { label: tEarnings("breakdownCommission"), value: money(-commissionCents) },
    { label: tEarnings("breakdownNetEarnings"), value: money(netCents), isTotal: true },
    { label: t("paidOut"), value: money(payoutCents) },
  ];
  return (
    <dl className="flex flex-wrap gap-x-10 gap-y-4">
      {figures.map(({ label, value, isTotal }) => (
        <div key={label}>
          <dt className="text-sm text-trovela-grey">{label}</dt>
          <dd className={`mt-0.5 text-base tabular-nums ${isTotal ? "font-semibold" : ""}`}>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
