/*
 * Pays out a carrier's whole available balance at once, less a fee, in two calls. The quote call
 * works out the price and stores it if the payout is allowed; the payout call accepts that quote
 * while it is fresh and the balance unchanged. Both start with accountFor, which brings the
 * balance up to date, so the two amounts are comparable.
 */
import { randomUUID } from "node:crypto";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import type { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { notFound, refusal } from "../rpc/refusal";
import { bookEarnings, recordActivity } from "./carrier-earnings";
import { connectAccountOf } from "./connect-accounts";
import { ledgerOf } from "./ledger";
import { sendPayout } from "./payouts";

/**
 * A quote exactly five minutes old still counts.
 */
const QUOTE_MS = 5 * 60_000;
const MINIMUM_CENTS = 1_000n;
const MINIMUM_FEE_CENTS = 50n;

/**
 * Amounts are kept as decimal strings and turned back with BigInt.
 */
type Quote = { accountId: string; grossCents: string; feeCents: string; madeAt: string };

/**
 * Math.max does not take bigint.
 */
const largerOf = (one: bigint, other: bigint) => (one > other ? one : other);

/** Pays a driver at once, for a fee: first the price, then the payout at exactly that price. One a day. */
export function instantPayoutMethods(backend: Backend): Partial<ServiceImpl<typeof PayoutService>> {
  const { store, clock } = backend;

  function accountFor(context: HandlerContext, accountId: string) {
    const { organizationId } = callerWith(context, "fleetBilling");
    const account = connectAccountOf(store, organizationId);
    if (account?.accountId !== accountId) throw notFound("payout account");
    // Must come before the balance is read: it credits newly completed orders and frees held
    // money, which would otherwise be missing. A negative balance counts as 0.
    bookEarnings(store, organizationId, clock.now());
    return { organizationId, account, grossCents: largerOf(ledgerOf(store, organizationId).availableCents, 0n) };
  }

  const wasPaidToday = (organizationId: string) =>
    store.payouts.list(organizationId).some(({ payout }) => {
      // The provider's time is in seconds. The limit is a rolling 24 hours, not a calendar day: a
      // payout at 18:00 blocks the next until 18:00 tomorrow.
      const age = clock.now().getTime() / 1000 - Number(payout?.created ?? 0n);
      return payout?.method === "instant" && age < 86_400;
    });

  return {
    getDriverInstantPayoutQuote: ({ accountId }, context) => {
      const { organizationId, account, grossCents } = accountFor(context, accountId);
      // The fee is 1.5 percent, rounded down, but at least 50 cents: 12345 gives 185, while 2000
      // would give 30 and is raised to 50.
      const feeCents = largerOf((grossCents * 15n) / 1_000n, MINIMUM_FEE_CENTS);
      // The first obstacle that applies is the one reported, and an empty reason means eligible.
      const reason = !account.payoutsEnabled
        ? "not_enabled"
        : !account.cardLast4
          ? "no_instant_external_account"
          : wasPaidToday(organizationId)
            ? "daily_limit_reached"
            : grossCents < MINIMUM_CENTS
              ? "below_minimum"
              : "";
      const quoteId = randomUUID();
      const quote: Quote = {
        accountId,
        grossCents: String(grossCents),
        feeCents: String(feeCents),
        madeAt: clock.now().toISOString(),
      };
      // An ineligible quote is never stored, so its payout ends as QUOTE_EXPIRED.
      if (!reason) store.values.set(`payout-quote/${quoteId}`, quote);
      return {
        eligible: !reason,
        ineligibleReason: reason,
        grossCents,
        feeCents,
        netCents: largerOf(grossCents - feeCents, 0n),
        currency: "eur",
        externalAccountLast4: account.cardLast4 ?? "",
        quoteId: reason ? "" : quoteId,
        minimumAmountCents: MINIMUM_CENTS,
      };
    },

    createDriverInstantPayout: ({ accountId, quoteId }, context) => {
      const { organizationId, account, grossCents } = accountFor(context, accountId);
      const quote = store.values.get(`payout-quote/${quoteId}`) as Quote | undefined;
      const now = clock.now();
      if (quote?.accountId !== accountId || now.getTime() - Date.parse(quote.madeAt) > QUOTE_MS) {
        throw refusal(Code.FailedPrecondition, "QUOTE_EXPIRED", "quote_expired");
      }
      // Whatever moved the balance since the quote makes it stale, because the fee was worked out
      // for the old amount. A quote for 10000 fails once a tip of 300 is booked.
      if (BigInt(quote.grossCents) !== grossCents) {
        throw refusal(Code.FailedPrecondition, "QUOTE_STALE", "quote_stale");
      }
      const feeCents = BigInt(quote.feeCents);
      // The payout and the fee booked below add up to the gross: 10000 becomes 9850 and 150.
      const amountCents = grossCents - feeCents;
      const last4 = account.cardLast4;
      const payout = sendPayout(store, organizationId, { method: "instant", amountCents, feeCents, last4 }, now);
      recordActivity(store, organizationId, {
        id: `${payout?.payoutId}-fee`,
        kind: EarningsEntryType.INSTANT_PAYOUT_FEE,
        amountCents: feeCents,
        direction: "debit",
        purpose: "instant_payout_fee",
        at: now,
      });
      return { payout };
    },
  };
}
