/*
 * Turns a ledger entry into what a screen shows: a kind with text and tone, a label and badge for
 * its status, and a word on bank transfers. The kind and the bank status both come from the
 * entry's metadata, read through metadataOf, which answers with an empty object when the text
 * holds no JSON object. The purpose found there decides the kind; where it is missing or not in
 * the table, the direction does, as a plain debit or credit.
 */
import type { LedgerEntry } from "#sdk/gen/payments/v1/wallet_pb";
import type { BadgeProps } from "#ui/foundation";

/** Money that comes in, payments and fees, gifts. */
export type LedgerEntryTone = "in" | "out" | "gift";

type Kind = { kind: string; labelKey: `transactions.${string}`; tone: LedgerEntryTone; isFee?: boolean };

const topup = { kind: "topup", labelKey: "transactions.topUp", tone: "in" } as const;
const order = { kind: "order", labelKey: "transactions.orderPayment", tone: "out" } as const;
const promo = { kind: "promo", labelKey: "transactions.promoCredit", tone: "gift" } as const;
const cashFee = { kind: "cashFee", labelKey: "transactions.cashFee", tone: "out", isFee: true } as const;
const cashCorrection = { kind: "cashCorrection", labelKey: "transactions.cashFeeCorrection", tone: "in" } as const;
const debtPayment = { kind: "debtPayment", labelKey: "transactions.debtPayment", tone: "in" } as const;
const cancellationFee = {
  kind: "cancellationFee",
  labelKey: "transactions.cancellationFee",
  tone: "out",
  isFee: true,
} as const;
const cancellationFeeRefund = {
  kind: "cancellationFeeRefund",
  labelKey: "transactions.cancellationFeeRefund",
  tone: "in",
} as const;
const replacementBonus = { kind: "replacementBonus", labelKey: "transactions.replacementBonus", tone: "gift" } as const;
const debit = { kind: "debit", labelKey: "transactions.debit", tone: "out" } as const;
const credit = { kind: "credit", labelKey: "transactions.credit", tone: "in" } as const;

/**
 * Keys have to be in lower case, because ledgerEntryKind lowers the purpose before it looks here.
 * Several purposes may share a kind: cash_platform_take and cash_collection both show as cashFee.
 * The exact literals are kept, and LedgerEntryKind is built from them.
 */
const kindsByPurpose = {
  ledger_topup: topup,
  ledger_payment: order,
  promo_credit: promo,
  cash_platform_take: cashFee,
  cash_collection: cashFee,
  cash_fee_correction: cashCorrection,
  marketplace_debt_payment: debtPayment,
  reliability_cancellation_fee: cancellationFee,
  reliability_cancellation_fee_refund: cancellationFeeRefund,
  reliability_cancellation_fee_reversal: cancellationFeeRefund,
  reliability_replacement_bonus: replacementBonus,
} as const satisfies Record<string, Kind>;

export type LedgerEntryKind = (typeof kindsByPurpose)[keyof typeof kindsByPurpose] | typeof debit | typeof credit;

/**
 * A Map holds just these purposes. Looked up in a plain object, a purpose such as "constructor"
 * would find an inherited property.
 */
const kinds = new Map<string, LedgerEntryKind>(Object.entries(kindsByPurpose));

type Metadata = Partial<Record<"payment_purpose" | "source_type" | "manual_bank_payment_status", unknown>>;

function metadataOf({ metadata }: Pick<LedgerEntry, "metadata">): Metadata {
  try {
    const value: unknown = JSON.parse(metadata);
    // Arrays and null are of type "object" too and are ruled out by name, so "[]" gives {}. The
    // values inside stay unknown, and each reader checks its own.
    return typeof value === "object" && value !== null && !Array.isArray(value) ? value : {};
  } catch {
    return {};
  }
}

/**
 * Whatever is not "debit", in any case of letters, counts as a credit, an empty direction too.
 */
export const isDebit = ({ direction }: Pick<LedgerEntry, "direction">): boolean => direction.toLowerCase() === "debit";

/** What a movement of money was for, with its text in `businessBilling`. */
export function ledgerEntryKind(entry: Pick<LedgerEntry, "metadata" | "direction">): LedgerEntryKind {
  const { payment_purpose, source_type } = metadataOf(entry);
  // source_type counts only when payment_purpose is null or absent. With payment_purpose 7 and
  // source_type "promo_credit", the 7 stays, is no string, and the direction decides.
  const purpose = payment_purpose ?? source_type;
  const known = typeof purpose === "string" ? kinds.get(purpose.toLowerCase()) : undefined;
  return known ?? (isDebit(entry) ? debit : credit);
}

const statuses = {
  settled: { labelKey: "status.settled", variant: "success" },
  pending: { labelKey: "status.pending", variant: "warning" },
  reserved: { labelKey: "status.reserved", variant: "warning" },
  voided: { labelKey: "status.voided", variant: "destructive" },
} as const;

/**
 * Looks at own keys only, so that a status named like an inherited property, such as
 * "constructor", is unknown.
 */
const statusOf = (status: string) =>
  Object.hasOwn(statuses, status.toLowerCase()) ? statuses[status.toLowerCase() as keyof typeof statuses] : undefined;

/** Nothing for a status that has no text; it is shown as it is. */
export const ledgerStatusLabelKey = (status: string) => statusOf(status)?.labelKey;

export const ledgerStatusBadgeVariant = (status: string): NonNullable<BadgeProps["variant"]> =>
  statusOf(status)?.variant ?? "secondary";

/** Money that goes by hand says whether the bank has it; the text is in `earningsScreen`. */
export function manualBankStatusLabelKey(entry: Pick<LedgerEntry, "metadata">) {
  // Compared exactly as written, while purposes and statuses are lowered first.
  const status = metadataOf(entry).manual_bank_payment_status;
  if (status === "paid") return "statusBankPaid";
  return status === "awaiting_bank_payment" ? "statusBankPending" : undefined;
}
