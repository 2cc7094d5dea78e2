/*
 * Shows a fleet's money on the platform in one of two forms. The account query comes first and
 * decides: an internally accounted fleet gets its totals per currency, any other its ledger
 * balance, a panel for debts and the latest transactions. The ledger queries are enabled only once
 * that answer is in and rules out the platform account. Until then the early returns show
 * restricted access, failure or loading, in that order.
 */
import {
  LedgerBalance,
  LedgerTransactions,
  MarketplaceDebtPaymentPanel,
  platformAccountMoneyRows,
  useFleetPlatformAccount,
  useLedgerBalance,
  useLedgerTransactions,
} from "#app/billing/wallet";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { formatMoney, hasFailedToLoad } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import type { FleetPlatformAccountTotals } from "#sdk/gen/payments/v1/fleet_platform_account_pb";
import { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";

/** What a fleet holds on the platform, owes it, and what moved last. */
export function FleetBillingOverview() {
  const t = useTranslations("billingPage");
  const tAccount = useTranslations("fleetPlatformAccount");
  const tBilling = useTranslations("businessBilling.transactions");
  const { organizationId } = useResolvedFleetBillingOrganization();
  const account = useFleetPlatformAccount();
  const { canReadBilling, accessPending } = account;
  // All conditions must hold before the ledger is asked. The check for success stands before the
  // data is read, since there is none while the account is still loading.
  const hasLedger = Boolean(organizationId) && canReadBilling && account.isSuccess && !account.data.usesPlatformAccount;
  // The empty owner id can occur only with enabled false, as hasLedger requires an organization.
  const owner = { ownerType: PartyType.FLEET, ownerId: organizationId ?? "", enabled: hasLedger };
  const balance = useLedgerBalance(owner);
  // Both ledger hooks stand above the early returns because React needs the same hooks on every
  // render; the flag, not the position, holds them back. An empty startingAfter goes with a limit
  // of 10 entries.
  const transactions = useLedgerTransactions({ ...owner, limit: 10, startingAfter: "" });

  // While access is still pending this is skipped, so a permitted user does not briefly read that
  // access is restricted.
  if (!canReadBilling && !accessPending) return <p role="status">{t("states.accessRestricted")}</p>;
  if (account.isError || hasFailedToLoad(account)) return <p role="alert">{tAccount("unavailable")}</p>;
  // Must come after the failure check, or a failed query without data would look like endless
  // loading.
  if (!account.data) return <p role="status">{tAccount("loading")}</p>;
  if (account.data.usesPlatformAccount) return <PlatformAccount totals={account.data.totals} />;
  // The panel for debts counts in bigint cents: while the balance is missing the amount falls back
  // to 0n, which is not above 0n, and the panel stays disabled. One owed cent enables it.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("tabs.overview")} />
      <LedgerBalance query={balance} />
      <MarketplaceDebtPaymentPanel enabled={(balance.data?.totals?.amountOwedCents ?? 0n) > 0n} />
      <h2 className="font-semibold text-lg">{tBilling("title")}</h2>
      <LedgerTransactions query={transactions} />
    </div>
  );
}

/** The same for a fleet that the platform accounts for internally. */
function PlatformAccount({ totals }: { totals: readonly FleetPlatformAccountTotals[] }) {
  const t = useTranslations("fleetPlatformAccount");
  const locale = useLocale();
  // Each currency gets its own list, keyed by its code, and amounts are not summed across
  // currencies. The code is put in upper case for formatting, so eur becomes EUR. Without totals a
  // single line says that it is empty.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("title")} description={t("description")} />
      {totals.length === 0 && <p className="rounded-2xl bg-white p-5 text-sm">{t("empty")}</p>}
      {totals.map((total) => (
        <dl key={total.currency} className="grid gap-4 sm:grid-cols-2 xl:grid-cols-4">
          {platformAccountMoneyRows(total).map(({ label, cents }) => (
            <div key={label} className="rounded-2xl bg-white p-5">
              <dt className="text-sm text-trovela-grey">{t(label)}</dt>
              <dd className="mt-1 font-semibold text-2xl tabular-nums">
                {formatMoney(cents, total.currency.toUpperCase(), locale)}
              </dd>
            </div>
          ))}
        </dl>
      ))}
    </div>
  );
}
