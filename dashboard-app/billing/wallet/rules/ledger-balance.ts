import type { LedgerTotals } from "#sdk/gen/payments/v1/wallet_pb";

/** A balance as screens show it. */
export type LedgerBalancePresentation = {
  state: "amount_owed" | "payout_available" | "settled";
  /** What is owed, else what can be paid out. */
  primaryCents: number;
  payoutAvailableCents: number;
  pendingCents: number;
  /** The parts of the pending money: it waits for a bank account, for a transfer by hand, or is under way. */
  payoutSetupPendingCents: number;
  manualBankPendingCents: number;
  processingCents: number;
  amountOwedCents: number;
  netBalanceCents: number;
  currency: string;
  /** 0 for none. */
  debtLimitCents: number;
  marketplaceWorkPaused: boolean;
};

const atLeastZero = (cents: bigint | undefined) => Math.max(0, Number(cents ?? 0));

export function presentLedgerBalance(totals: Partial<LedgerTotals>): LedgerBalancePresentation {
  const netBalanceCents = Number(totals.netBalanceCents ?? totals.balanceCents ?? 0);
  const payoutAvailableCents = atLeastZero(totals.payoutAvailableCents ?? totals.availableCents);
  // Older accounts say what they owe only by their balance.
  const amountOwedCents = Math.max(0, Number(totals.amountOwedCents ?? 0) || -netBalanceCents);
  const pendingCents = atLeastZero(totals.pendingCents);
  const payoutSetupPendingCents = Math.min(pendingCents, atLeastZero(totals.payoutSetupPendingCents));
  const otherPendingCents = pendingCents - payoutSetupPendingCents;
  const manualBankPendingCents = Math.min(otherPendingCents, atLeastZero(totals.manualBankPendingCents));
  return {
    state: amountOwedCents > 0 ? "amount_owed" : payoutAvailableCents > 0 ? "payout_available" : "settled",
    primaryCents: amountOwedCents > 0 ? amountOwedCents : payoutAvailableCents,
    payoutAvailableCents,
    pendingCents,
    payoutSetupPendingCents,
    manualBankPendingCents,
    processingCents: otherPendingCents - manualBankPendingCents,
    amountOwedCents,
    netBalanceCents,
    currency: totals.currency?.trim().toUpperCase() || "EUR",
    debtLimitCents: atLeastZero(totals.debtLimitCents),
    marketplaceWorkPaused: totals.marketplaceWorkPaused === true,
  };
}
