import { Code, ConnectError } from "@connectrpc/connect";
import { z } from "zod";
import { INSTANT_PAYOUT_INELIGIBLE_REASONS, type InstantPayoutQuote } from "#app/billing/earnings";
import { refusedFor } from "#app/runtime";

const cents = z.number().int().min(0);

const attemptSchema = z.object({
  quote: z.object({
    eligible: z.boolean(),
    ineligibleReason: z.enum(INSTANT_PAYOUT_INELIGIBLE_REASONS).nullable(),
    grossCents: cents,
    feeCents: cents,
    netCents: cents,
    currency: z.string(),
    externalAccountLast4: z.string(),
    quoteId: z.string().min(1),
    minimumAmountCents: cents,
  }),
  idempotencyKey: z.string().min(1),
});

/** A payout that was sent and may have happened. Whoever repeats it sends the same quote and key. */
export type InstantPayoutAttempt = { quote: InstantPayoutQuote; idempotencyKey: string };

/** Fails for a record that nobody can read: a new payout beside it could be the second. */
export const parseInstantPayoutAttempt = (text: string): InstantPayoutAttempt => attemptSchema.parse(JSON.parse(text));

export type PayoutOwner = { userId: string; organizationId: string; accountId: string };

export const instantPayoutStorageKey = ({ userId, organizationId, accountId }: PayoutOwner): string =>
  `instant-payout:${[userId, organizationId, accountId].map(encodeURIComponent).join(":")}`;

const MAYBE_DONE = [Code.Unavailable, Code.DeadlineExceeded, Code.Unknown, Code.Canceled];

/** `stale`: the price no longer holds. `pending`: the payout may have happened. `generic`: it was refused. */
export function classifyInstantPayoutError(failure: unknown): "stale" | "pending" | "generic" {
  if (refusedFor(failure, "QUOTE_EXPIRED", "QUOTE_STALE")) return "stale";
  return MAYBE_DONE.includes(ConnectError.from(failure).code) ? "pending" : "generic";
}
