/*
 * Reads a driver's wallet through four queries: the overview, a stored payout attempt, a quote for
 * an instant payout and the paged activity. Their keys share one prefix of user and organization,
 * so a single invalidation in the refresh function reaches all four. That function first moves the
 * clock from which the statement period is worked out. A second hook calls it when the app returns
 * to the foreground, when the network returns and when the gateway reports news.
 */
import { createClient } from "@connectrpc/connect";
import { useInfiniteQuery, useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useMemo, useState } from "react";
import {
  createDriverPaymentsClient,
  type DriverPaymentsRpc,
  type StatementPeriodId,
  statementPeriod,
} from "#app/billing/earnings";
import { driverBillingStatusQueryKey } from "#app/onboarding/driver";
import {
  createGatewayConfig,
  paymentsTransport,
  platformDate,
  useDashboardPlatform,
  watchGatewayInvalidations,
} from "#app/runtime";
import { buildChatInboxTopic, buildDriverOnboardingTopic } from "#sdk/gateway";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { WalletService } from "#sdk/gen/payments/v1/wallet_pb";
import { openInstantPayoutStorage } from "./instant-payout-storage";

/**
 * Both services are merged into one object. Should they ever share a method name, the one from the
 * payout service wins, because it is spread last.
 */
export const driverPaymentsRpc: DriverPaymentsRpc = {
  ...createClient(WalletService, paymentsTransport),
  ...createClient(PayoutService, paymentsTransport),
};

/**
 * Within this time a new mount reuses the quote. A return to the window or the network still
 * fetches it, since "always" there ignores freshness.
 */
const QUOTE_FRESH_MS = 30_000;

/** All wallets, to read them anew. */
export const DRIVER_WALLET_QUERY_KEY = ["driver-wallet"] as const;

/**
 * Invalidation matches by prefix, so the order counts: the constant alone reaches the wallets of
 * all drivers, the full key just one.
 */
const walletKey = (userId: string, organizationId: string) =>
  [...DRIVER_WALLET_QUERY_KEY, userId, organizationId] as const;

/** Money moves while nobody looks: whoever comes back reads anew. */
const readOnReturn = {
  refetchOnWindowFocus: "always",
  refetchOnReconnect: "always",
  meta: { silent: true },
} as const;

type WalletInput = {
  userId: string;
  organizationId: string;
  /** At the payment provider; empty while there is none. */
  accountId: string;
  period: StatementPeriodId;
  /**
   * False stops only the quote from being fetched; the other three queries run as before.
   */
  wantsQuote?: boolean;
};

/** All that a driver's wallet shows, and the function that reads it anew. */
export function useDriverWalletData({ userId, organizationId, accountId, period, wantsQuote = true }: WalletInput) {
  const queryClient = useQueryClient();
  // Kept in state so that the period, and with it the query keys, stay the same from render to
  // render until a refresh moves it.
  const [now, setNow] = useState(platformDate);
  const { periodStart, periodEnd } = useMemo(() => statementPeriod(period, now), [period, now]);
  const isKnown = userId !== "" && organizationId !== "";
  const root = walletKey(userId, organizationId);
  // Built anew for each fetch, because it carries the abort signal of that fetch.
  const client = (signal: AbortSignal) => createDriverPaymentsClient(driverPaymentsRpc, { signal }, organizationId);

  const overview = useQuery({
    queryKey: [...root, "overview", accountId, periodStart, periodEnd],
    queryFn: async ({ signal }) => {
      const payments = client(signal);
      // The four calls run side by side and succeed or fail as one, so the overview never mixes
      // loaded parts with failed ones.
      const [ledger, earningsSummary, payouts, payoutTotals] = await Promise.all([
        payments.fetchLedgerOverview(),
        payments.fetchDriverEarningsSummary({ periodStart, periodEnd }),
        payments.fetchPayouts(),
        payments.fetchPayoutTotalsCents(),
      ]);
      return { ledger, earningsSummary: earningsSummary ?? null, payouts, payoutTotals };
    },
    enabled: isKnown,
    // Another period means another key with no data yet. The former figures stay as a placeholder
    // until the new ones arrive.
    placeholderData: (former) => former,
    ...readOnReturn,
  });

  // A record that cannot be read must end as an error, not as null, because null means that no
  // payout is open. Retrying would only parse the same text again.
  const pendingAttempt = useQuery({
    queryKey: [...root, "pending-attempt", accountId],
    queryFn: async () => (await openInstantPayoutStorage({ userId, organizationId, accountId })).read(),
    enabled: isKnown && accountId !== "",
    retry: false,
    ...readOnReturn,
  });

  const quote = useQuery({
    queryKey: [...root, "instant-quote", accountId],
    queryFn: ({ signal }) => client(signal).fetchInstantPayoutQuote(accountId),
    enabled: isKnown && accountId !== "" && wantsQuote,
    staleTime: QUOTE_FRESH_MS,
    ...readOnReturn,
  });

  const activity = useInfiniteQuery({
    queryKey: [...root, "activity", periodStart, periodEnd],
    queryFn: ({ pageParam, signal }) => client(signal).getWalletEarningsPage({ periodStart, periodEnd }, pageParam),
    initialPageParam: "",
    // Undefined ends the list. It takes both the flag and a cursor to go on, so a page that claims
    // more without saying where it starts is the last.
    getNextPageParam: ({ hasMore, nextStartingAfter }) =>
      hasMore && nextStartingAfter ? nextStartingAfter : undefined,
    enabled: isKnown,
    ...readOnReturn,
  });

  const refresh = useCallback(async () => {
    // If the new date shifts the period, the queries that use it get a new key and load by
    // themselves; the invalidation below covers the rest.
    setNow(platformDate());
    const keys = [walletKey(userId, organizationId), driverBillingStatusQueryKey(userId, organizationId)];
    // A fetch already under way is left to finish instead of being restarted, which matters when
    // focus, foreground and network all report at once.
    const options = { cancelRefetch: false };
    // Waits for both invalidations, and a failure of one does not reject the refresh.
    await Promise.allSettled(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey }, options)));
  }, [queryClient, userId, organizationId]);

  // Without a known driver nothing is subscribed.
  useRefreshOnNews(isKnown ? { userId, organizationId } : undefined, refresh);
  return { overview, quote, activity, pendingAttempt, refresh };
}

/** Reads anew when the user comes back, when the network does, and when the platform has news for the driver. */
function useRefreshOnNews(
  driver: { userId: string; organizationId: string } | undefined,
  refresh: () => Promise<void>,
) {
  const { lifecycle } = useDashboardPlatform();
  // Taken apart into strings because the caller passes a new object on every render; as a
  // dependency it would end and reopen the subscriptions each time.
  const { userId, organizationId } = driver ?? {};
  useEffect(() => {
    if (!userId || !organizationId) return;
    const reload = () => void refresh();
    const stops = [lifecycle.onForeground(reload), lifecycle.onNetworkAvailable(reload)];
    // Each topic has its own try, so one that cannot be watched keeps neither the other nor the
    // cleanup from being set up.
    for (const topic of [buildChatInboxTopic(organizationId, userId), buildDriverOnboardingTopic(userId)]) {
      try {
        stops.push(watchGatewayInvalidations(createGatewayConfig(), topic, refresh));
      } catch {
        // Without live news the wallet still reads anew on every return.
      }
    }
    return () => {
      for (const stop of stops) stop();
    };
  }, [lifecycle, userId, organizationId, refresh]);
}
