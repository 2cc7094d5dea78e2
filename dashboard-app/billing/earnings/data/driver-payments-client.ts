/*
 * Wraps the wallet and payout services in one set of functions for a driver's earnings, debts and
 * payouts. Ledger and earnings requests go out for the signed-in account, while payout requests
 * name an account or, without one, go through the workspace's payouts client. Several answers pass
 * through the rules in driver-money before they reach the caller. The options given at creation
 * apply to the calls, and some functions accept a signal for one call.
 */
import type { CallOptions, Client } from "@connectrpc/connect";
import { createWorkspacePayoutsClient } from "#app/billing/payouts";
import { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Payout, PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import type { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import {
  toDriverLedgerOverview,
  toInstantPayoutQuote,
  toMarketplaceDebtView,
  toPayoutTotals,
} from "../rules/driver-money";
import type { StatementPeriod } from "../rules/statement-period";

export type DriverPaymentsRpc = Pick<
  Client<typeof WalletService>,
  "getLedgerOverview" | "getDriverEarningsSummary" | "listDriverEarnings" | "getMarketplaceDebt"
> &
  Pick<
    Client<typeof PayoutService>,
    | "listPayouts"
    | "getPayoutDetails"
    | "getPayoutTotalsByStatus"
    | "getDriverInstantPayoutQuote"
    | "createDriverInstantPayout"
  >;

/**
 * Used for earnings and for the payouts of a named account; the workspace's payouts client is
 * given no limit from here.
 */
const PAGE_SIZE = 25;

/** Names nobody: the platform takes the account of whoever is signed in. */
const OWN_ACCOUNT = { ownerType: PartyType.UNSPECIFIED, ownerId: "", currency: "eur" };

/**
 * Trims as well as checks: " a1 " is sent as "a1", and blank text throws before any request is
 * made.
 */
function required(text: string, label: string): string {
  const value = text.trim();
  if (!value) throw new Error(`Missing ${label} for payments request`);
  return value;
}

/** What a driver earned, is owed and is paid. */
export function createDriverPaymentsClient(rpc: DriverPaymentsRpc, options: CallOptions = {}, organizationId = "") {
  // A signal given for one call takes the place of the one in the shared options, so aborting the
  // shared one no longer ends that call.
  const withSignal = (signal?: AbortSignal) => (signal ? { ...options, signal } : options);
  // A function, so the workspace client is made only when a request comes without an account id.
  const history = () => createWorkspacePayoutsClient(organizationId, rpc, options);
  return {
    fetchLedgerOverview: async () => {
      const { totals } = await rpc.getLedgerOverview(OWN_ACCOUNT, options);
      return toDriverLedgerOverview(totals);
    },

    fetchDriverEarningsSummary: async (period: StatementPeriod) =>
      (await rpc.getDriverEarningsSummary({ ...OWN_ACCOUNT, ...period }, options)).summary,

    // To go on, pass nextStartingAfter back as startingAfter with the same period, as long as
    // hasMore is true.
    getWalletEarningsPage: async (period: StatementPeriod, startingAfter = "") => {
      const request = { ...OWN_ACCOUNT, ...period, limit: PAGE_SIZE, startingAfter };
      const { activities, hasMore, nextStartingAfter } = await rpc.listDriverEarnings(request, options);
      return { activities, hasMore, nextStartingAfter };
    },

    fetchPayouts: async (accountId = ""): Promise<Payout[]> => {
      // Both ways return the payouts of a single page and drop what the answer says about further
      // ones.
      if (!accountId) return (await history().page()).payouts;
      const request = { accountId, status: "", limit: PAGE_SIZE, startingAfter: "" };
      return (await rpc.listPayouts(request, options)).payouts;
    },

    fetchPayoutTotalsCents: async (accountId = "") =>
      toPayoutTotals(accountId ? await rpc.getPayoutTotalsByStatus({ accountId }, options) : await history().totals()),

    fetchInstantPayoutQuote: async (accountId: string, signal?: AbortSignal) => {
      const request = { accountId: required(accountId, "account id") };
      return toInstantPayoutQuote(await rpc.getDriverInstantPayoutQuote(request, withSignal(signal)));
    },

    /** A repeat with the same key and quote pays nothing twice. */
    createInstantPayout: async (attempt: { accountId: string; quoteId: string; idempotencyKey: string }) => {
      // The keys are checked here and not made here: the caller has to hold on to the idempotency
      // key, since a new one for each try would undo the protection against paying twice.
      const request = {
        accountId: required(attempt.accountId, "account id"),
        quoteId: required(attempt.quoteId, "instant payout quote id"),
        idempotencyKey: required(attempt.idempotencyKey, "instant payout idempotency key"),
      };
      const { payout } = await rpc.createDriverInstantPayout(request, options);
      // The call itself has succeeded by now, so this error does not mean that nothing was paid.
      // Try again only with the same key and quote.
      if (!payout) throw new Error("Instant payout did not return a payout summary.");
      return payout;
    },

    fetchMarketplaceDebt: async (signal?: AbortSignal) =>
      toMarketplaceDebtView(await rpc.getMarketplaceDebt({}, withSignal(signal))),
  };
}
