/*
 * Maps the reason of a refused request to a short kind that callers can branch on. Quote errors
 * fall back to "unknown", and `requiresRequote` builds on that result; insurance refusals give
 * nothing when no listed reason fits.
 */
import { byReason } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

/**
 * An insurance mismatch is listed here as well as below, so it also calls for a new price.
 */
const KINDS = {
  CARGO_INSURANCE_QUOTE_MISMATCH: "cargo_insurance_mismatch",
  IDEMPOTENCY_KEY_REUSED: "idempotency_key_reused",
  ORDER_QUOTE_ALREADY_USED: "already_used",
  ORDER_QUOTE_EXPIRED: "expired",
  ORDER_QUOTE_MISMATCH: "mismatch",
  ORDER_QUOTE_NOT_FOUND: "not_found",
} as const satisfies Partial<Record<RefusalReason, string>>;

export type QuoteErrorKind = (typeof KINDS)[keyof typeof KINDS] | "unknown";

export const quoteErrorKind = (error: unknown): QuoteErrorKind => byReason(error, KINDS) ?? "unknown";

/** Whether only a new price helps. */
export function requiresRequote(error: unknown): boolean {
  const kind = quoteErrorKind(error);
  return kind !== "unknown" && kind !== "idempotency_key_reused";
}

export const cargoInsuranceRejection = (error: unknown) =>
  byReason(error, {
    CARGO_INSURANCE_QUOTE_MISMATCH: "mismatch",
    CARGO_INSURANCE_VALUE_INVALID: "invalid",
    CARGO_INSURANCE_NOT_OFFERED: "not_offered",
  });

export type CargoInsuranceRejection = NonNullable<ReturnType<typeof cargoInsuranceRejection>>;
