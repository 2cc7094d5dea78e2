/*
 * Turns answers of the payments service into plain objects for display: a driver's ledger, payout
 * totals by status, a quote for an instant payout, and a carrier's debt. The four converters are
 * pure and independent of each other. They share the small helpers at the top, which settle how a
 * missing amount, a negative amount or an empty currency code comes out, so that callers work with
 * ordinary numbers and not with bigint.
 */
import type { GetMarketplaceDebtResponse, MarketplaceDebt } from "#sdk/gen/payments/v1/marketplace_debt_pb";
import type {
  GetDriverInstantPayoutQuoteResponse,
  GetPayoutTotalsByStatusResponse,
} from "#sdk/gen/payments/v1/payout_pb";
import type { LedgerTotals } from "#sdk/gen/payments/v1/wallet_pb";

type Cents = bigint | number | undefined;
/**
 * A missing amount counts as zero. A bigint converts exactly up to 2^53 - 1 cents and is rounded
 * beyond that.
 */
const toNumber = (cents: Cents) => Number(cents ?? 0);
/**
 * For amounts that must not show as negative: -250n becomes 0, 250n becomes 250.
 */
const atLeastZero = (cents: Cents) => Math.max(0, toNumber(cents));
/**
 * The default catches undefined and the || catches an empty code, so both end as EUR, while "chf"
 * becomes "CHF".
 */
const currencyOf = (code = "") => code.toUpperCase() || "EUR";

/** What a driver's account holds, may be paid out, and owes. */
export type DriverLedgerOverview = {
  availableCents: number;
  pendingCents: number;
  balanceCents: number;
  payoutSetupPendingCents: number;
  manualBankPendingCents: number;
  payoutAvailableCents: number;
  amountOwedCents: number;
  netBalanceCents: number;
  currency: string;
  debtLimitCents: number;
  marketplaceWorkPaused: boolean;
};

/**
 * Null keeps "no totals" apart from an account whose amounts are all zero. A missing payable
 * amount falls back to the available one, and a missing debt to the negative part of the balance:
 * a balance of -1200 gives 1200 owed, a balance of 500 gives 0. Amounts that are present pass
 * through as they are, even below zero.
 */
export function toDriverLedgerOverview(totals: LedgerTotals | undefined): DriverLedgerOverview | null {
  if (!totals) return null;
  const { payoutAvailableCents, amountOwedCents, netBalanceCents, balanceCents } = totals;
  return {
    availableCents: toNumber(totals.availableCents),
    pendingCents: toNumber(totals.pendingCents),
    balanceCents: toNumber(balanceCents),
    payoutSetupPendingCents: toNumber(totals.payoutSetupPendingCents),
    manualBankPendingCents: toNumber(totals.manualBankPendingCents),
    payoutAvailableCents:
      payoutAvailableCents === undefined ? atLeastZero(totals.availableCents) : toNumber(payoutAvailableCents),
    amountOwedCents: amountOwedCents === undefined ? atLeastZero(-toNumber(balanceCents)) : toNumber(amountOwedCents),
    netBalanceCents: toNumber(netBalanceCents ?? balanceCents),
    currency: currencyOf(totals.currency),
    debtLimitCents: toNumber(totals.debtLimitCents),
    marketplaceWorkPaused: totals.marketplaceWorkPaused === true,
  };
}

/** Cents by status; "all" is left out while nothing was paid at all. */
export function toPayoutTotals({ totalsByStatus, totalAll }: GetPayoutTotalsByStatusResponse): Record<string, number> {
  const entries = Object.entries(totalsByStatus).map(([status, cents]) => [status, atLeastZero(cents)] as const);
  // Spreading false adds no key, which is how "all" stays out at 0n. It is spread last and so
  // replaces a status of the same name.
  return { ...Object.fromEntries(entries), ...(totalAll !== 0n && { all: atLeastZero(totalAll) }) };
}

/**
 * The union type below is derived from this list, so a name added here is both typed and
 * recognised by toInstantPayoutQuote.
 */
export const INSTANT_PAYOUT_INELIGIBLE_REASONS = [
  "not_enabled",
  "no_instant_external_account",
  "below_minimum",
  "daily_limit_reached",
  "payout_in_flight",
  "unavailable",
] as const;
export type InstantPayoutIneligibleReason = (typeof INSTANT_PAYOUT_INELIGIBLE_REASONS)[number];

/** What a payout at once would bring. The payout names the quote and gets exactly its price. */
export type InstantPayoutQuote = {
  eligible: boolean;
  /** Null when eligible. */
  ineligibleReason: InstantPayoutIneligibleReason | null;
  grossCents: number;
  feeCents: number;
  netCents: number;
  currency: string;
  externalAccountLast4: string;
  quoteId: string;
  minimumAmountCents: number;
};

/**
 * Reasons are compared trimmed and in lower case, so " Below_Minimum " is recognised. An unknown
 * or empty reason becomes "unavailable"; an eligible quote gets null, whatever reason came with
 * it.
 */
export function toInstantPayoutQuote(answer: GetDriverInstantPayoutQuoteResponse): InstantPayoutQuote {
  const { eligible } = answer;
  const reason = answer.ineligibleReason.trim().toLowerCase();
  const known = INSTANT_PAYOUT_INELIGIBLE_REASONS.find((name) => name === reason);
  return {
    eligible,
    ineligibleReason: eligible ? null : (known ?? "unavailable"),
    grossCents: atLeastZero(answer.grossCents),
    feeCents: atLeastZero(answer.feeCents),
    netCents: atLeastZero(answer.netCents),
    currency: currencyOf(answer.currency),
    externalAccountLast4: answer.externalAccountLast4.trim(),
    quoteId: answer.quoteId.trim(),
    minimumAmountCents: atLeastZero(answer.minimumAmountCents),
  };
}

/** What a carrier owes the platform, and how it is paid. */
export type MarketplaceDebtView = {
  amountOwedCents: number;
  limitCents: number;
  marketplaceWorkPaused: boolean;
  currency: string;
  paymentReference: string;
  /** Null while there is no account to pay to. */
  bankTransfer: { payeeName: string; iban: string; paymentReference: string } | null;
};

/**
 * Without a debt the empty object lets each field take its fallback: amounts 0, work not paused,
 * currency EUR. Bank details without an IBAN count as none.
 */
export function toMarketplaceDebtView({ debt, bankTransfer }: GetMarketplaceDebtResponse): MarketplaceDebtView {
  const { amountOwedCents, limitCents, marketplaceWorkPaused, currency, paymentReference } =
    debt ?? ({} as Partial<MarketplaceDebt>);
  return {
    amountOwedCents: atLeastZero(amountOwedCents),
    limitCents: atLeastZero(limitCents),
    marketplaceWorkPaused: marketplaceWorkPaused === true,
    currency: currencyOf(currency),
    paymentReference: paymentReference ?? "",
    bankTransfer: bankTransfer?.iban
      ? {
          payeeName: bankTransfer.payeeName,
          iban: bankTransfer.iban,
          paymentReference: bankTransfer.paymentReference,
        }
      : null,
  };
}
