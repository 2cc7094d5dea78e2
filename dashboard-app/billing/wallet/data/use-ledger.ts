/*
 * Reads balances, movements and the marketplace debt through cached queries, and begins and checks
 * card top-ups through a client on the same transport. The two ledger queries share their live
 * options and defaults, so a call without arguments asks for euros and an unspecified owner. After
 * a top-up, invalidateLedgerQueries marks both as stale; the debt query is not among them.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import type { QueryClient } from "@tanstack/react-query";
import { isCardEntryAvailable } from "#app/plans-payments/cards";
import { paymentsTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";
import { WalletService } from "#sdk/gen/payments/v1/wallet_pb";

const { getLedgerOverview, listLedgerEntries, getMarketplaceDebt } = WalletService.method;

type Ledger = {
  /** Left out for the account of whoever is signed in. */
  ownerType?: PartyType;
  ownerId?: string;
  currency?: string;
  enabled?: boolean;
};

/** Money moves while nobody looks: whoever comes back reads anew. */
const live = {
  transport,
  staleTime: 15_000,
  refetchOnWindowFocus: true,
  refetchOnReconnect: true,
  meta: { silent: true },
} as const;

export function useLedgerBalance(ledger: Ledger = {}) {
  const { ownerType = PartyType.UNSPECIFIED, ownerId = "", currency = "eur", enabled = true } = ledger;
  return useQuery(getLedgerOverview, { ownerType, ownerId, currency }, { ...live, enabled });
}

export function useLedgerTransactions(ledger: Ledger & { limit?: number; startingAfter?: string } = {}) {
  const { ownerType = PartyType.UNSPECIFIED, ownerId = "", currency = "eur", enabled = true } = ledger;
  const { limit = 10, startingAfter = "" } = ledger;
  // The whole request becomes part of the query key, so each combination of owner, currency, limit
  // and startingAfter is cached apart from the others.
  const request = { ownerType, ownerId, currency, limit, startingAfter };
  return useQuery(listLedgerEntries, request, { ...live, enabled });
}

/**
 * Takes neither owner nor currency, and counts as fresh for 30 seconds, against 15 for the ledger.
 */
export const useMarketplaceDebt = ({ enabled = true } = {}) =>
  useQuery(getMarketplaceDebt, {}, { transport, staleTime: 30_000, enabled, meta: { silent: true } });

/** Reads every balance and list of movements anew, whoever owns it. */
export async function invalidateLedgerQueries(queryClient: QueryClient): Promise<void> {
  // A key without input matches by its beginning, and so covers any owner, currency and page at
  // once. The transport is part of the key and has to be the one the hooks use, or nothing would
  // match.
  const balances = createConnectQueryKey({ schema: getLedgerOverview, transport, cardinality: "finite" });
  const movements = createConnectQueryKey({ schema: listLedgerEntries, transport, cardinality: "finite" });
  await Promise.all([balances, movements].map((queryKey) => queryClient.invalidateQueries({ queryKey })));
}

const wallet = createClient(WalletService, transport);

type TopUp = { amountCents: number; currency?: string; customerId?: string };

/** Begins to fill a balance by card. Without an answer, the next press goes on with the same payment. */
export const useCreateLedgerTopUpIntent = () =>
  useChange({
    keptAs: "ledger-topup",
    isStored: true,
    // The attempt goes into the idempotency key: two sends with the same attempt carry the same
    // key.
    send: ({ amountCents, currency = "eur", customerId = "" }: TopUp, attempt) => {
      // Checked before the request, so that no payment is begun that could not be completed here.
      if (!isCardEntryAvailable()) throw new Error("Cards cannot be entered here");
      // BigInt throws a RangeError for a fraction such as 12.5, so callers have to pass whole
      // cents, as parseTopUpAmount returns them.
      const amount = { amountCents: BigInt(amountCents), currency };
      return wallet.createLedgerTopUpIntent({ amount, customerId, idempotencyKey: `ledger-topup-${attempt}` });
    },
    ifUnanswered: "again",
  });

type ExpectedTopUp = { paymentIntentId: string; expectedAmountCents: number; currency?: string };

/** Asks whether the money has arrived. */
export const useVerifyLedgerTopUpIntent = () =>
  useChange({
    send: ({ paymentIntentId, expectedAmountCents, currency = "eur" }: ExpectedTopUp) => {
      const expectedAmount = { amountCents: BigInt(expectedAmountCents), currency };
      return wallet.verifyLedgerTopUpIntent({ paymentIntentId, expectedAmount });
    },
    ifUnanswered: "again",
  });
