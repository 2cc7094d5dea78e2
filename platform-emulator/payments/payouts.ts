/*
 * Payouts go through two stages that share the payouts store: a payout is stored as in transit
 * together with a debit in the carrier's activity, and a later pass marks it paid once the bank's
 * time is over. The weekly run starts the first stage for each organization whose day it is, after
 * bringing that organization's earnings up to date. Both passes get the present time as an
 * argument, so they can be repeated at any moment and act only on what is due.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import { PayoutDestinationStatus } from "#sdk/gen/payments/v1/payout_destination_pb";
import {
  type GetPayoutDetailsResponse,
  GetPayoutDetailsResponseSchema,
  type Payout,
  PayoutEventSchema,
} from "#sdk/gen/payments/v1/payout_pb";
import type { Backend } from "../backend";
import { dayInGermany, weekdayOf } from "../series/days";
import type { Store } from "../store/store";
import { bookEarnings, recordActivity } from "./carrier-earnings";
import { connectAccountOf } from "./connect-accounts";
import { ledgerOf } from "./ledger";

const DAY_SECONDS = 86_400;
/** How long the bank takes. */
const TRANSFER_SECONDS = { instant: 5 * 60, standard: 3 * DAY_SECONDS };
/**
 * Monday stands first because payOutWeekly subtracts 1 from the weekday number: 1 gives monday, 7
 * gives sunday.
 */
const WEEKDAYS = ["monday", "tuesday", "wednesday", "thursday", "friday", "saturday", "sunday"];

type Wish = { method: "instant" | "standard"; amountCents: bigint; feeCents?: bigint; last4?: string };

/** Sends money of a carrier's balance on its way. */
export function sendPayout(store: Store, organizationId: string, wish: Wish, at: Date): Payout | undefined {
  const { method, amountCents, feeCents = 0n, last4 = "" } = wish;
  const payoutId = `PO-${randomUUID().slice(0, 8).toUpperCase()}`;
  // Whole seconds, rounded down; confirmPayouts and isRecent compare against this value.
  const created = BigInt(Math.floor(at.getTime() / 1000));
  const details = create(GetPayoutDetailsResponseSchema, {
    payout: { payoutId, amountCents, currency: "eur", created, status: "in_transit", method },
    netApplicationFeeCents: feeCents,
    destination: { accountHolderName: "", country: "DE", last4 },
    remittance: `Trovela ${payoutId}`,
    events: [{ kind: "recorded", recordedAt: timestampFromDate(at) }],
  });
  // Filed under the organization, which is how payOutWeekly finds a carrier's earlier payouts.
  store.payouts.put(payoutId, details, organizationId);
  recordActivity(store, organizationId, {
    id: payoutId,
    kind: EarningsEntryType.PAYOUT,
    payoutMethod: method,
    amountCents,
    direction: "debit",
    purpose: "payout",
    at,
  });
  return details.payout;
}

/** Payouts arrive once the bank had its time. */
export function confirmPayouts({ store }: Backend, now: Date): void {
  for (const { payout, events } of store.payouts.list()) {
    // A record without a payout fails both comparisons and is skipped as well, so payout exists
    // from here on.
    if (payout?.status !== "in_transit" && payout?.status !== "pending") continue;
    const seconds = TRANSFER_SECONDS[payout.method === "instant" ? "instant" : "standard"];
    // An instant payout is confirmed from 300 seconds on, a standard one from 259,200; an age of
    // exactly that many seconds is enough.
    if (now.getTime() / 1000 - Number(payout.created) < seconds) continue;
    payout.status = "paid";
    events.push(create(PayoutEventSchema, { kind: "paid_confirmed", recordedAt: timestampFromDate(now) }));
  }
}

/** Pays out what carriers may have on the day of the week that is theirs. */
export function payOutWeekly({ store, accounts }: Backend, now: Date): void {
  const today = WEEKDAYS[weekdayOf(dayInGermany(now)) - 1];
  // Stops a second payout when the run repeats on the same day. Six days rather than seven leave
  // room for a run that comes a few hours earlier than last week's. Instant payouts do not count.
  const isRecent = ({ payout }: GetPayoutDetailsResponse) =>
    payout?.method === "standard" && now.getTime() / 1000 - Number(payout.created) < 6 * DAY_SECONDS;
  for (const { id } of accounts.organization) {
    const organizationId = String(id);
    const account = connectAccountOf(store, organizationId);
    const bank = store.payoutDestinations
      .list(organizationId)
      .find(({ status }) => status === PayoutDestinationStatus.VERIFIED);
    // Where a connect account exists, its own switch decides; a verified bank destination counts
    // only without one.
    const canBePaid = account ? account.payoutsEnabled : bank !== undefined;
    if (!canBePaid || (account?.payoutDay ?? "monday") !== today) continue;
    if (store.payouts.list(organizationId).some(isRecent)) continue;
    // Has to come before the ledger is read, since the whole available amount is paid out.
    bookEarnings(store, organizationId, now);
    const { availableCents: amountCents } = ledgerOf(store, organizationId);
    // An empty or negative balance sends nothing.
    if (amountCents > 0n)
      sendPayout(store, organizationId, { method: "standard", amountCents, last4: bank?.ibanLast4 }, now);
  }
}
