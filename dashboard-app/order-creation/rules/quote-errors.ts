import { ConnectError } from "@connectrpc/connect";
import { quoteErrorReason } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

const KINDS = {
  CARGO_INSURANCE_QUOTE_MISMATCH: "cargo_insurance_mismatch",
  IDEMPOTENCY_KEY_REUSED: "idempotency_key_reused",
  ORDER_QUOTE_ALREADY_USED: "already_used",
  ORDER_QUOTE_EXPIRED: "expired",
  ORDER_QUOTE_MISMATCH: "mismatch",
  ORDER_QUOTE_NOT_FOUND: "not_found",
} as const satisfies Partial<Record<RefusalReason, string>>;

export type QuoteErrorKind = (typeof KINDS)[keyof typeof KINDS] | "unknown";

const kinds = new Map<string, QuoteErrorKind>(Object.entries(KINDS));

/** Whether an error's own words name a reason; older answers have no details. */
export function errorTextNames(error: unknown, reason: string): boolean {
  if (!(error instanceof Error)) return false;
  const rawMessage = error instanceof ConnectError ? error.rawMessage : "";
  return `${rawMessage} ${error.message}`.toUpperCase().includes(reason);
}

export function quoteErrorKind(error: unknown): QuoteErrorKind {
  const known = kinds.get(quoteErrorReason(error)?.reason ?? "");
  if (known) return known;
  for (const [reason, kind] of kinds) {
    if (errorTextNames(error, reason)) return kind;
  }
  return "unknown";
}

/** Whether only a new price helps. */
export function requiresRequote(error: unknown): boolean {
  const kind = quoteErrorKind(error);
  return kind !== "unknown" && kind !== "idempotency_key_reused";
}

export type CargoInsuranceRejection = "mismatch" | "invalid" | "not_offered";

const insuranceRejections = new Map<string, CargoInsuranceRejection>([
  ["CARGO_INSURANCE_QUOTE_MISMATCH", "mismatch"],
  ["CARGO_INSURANCE_VALUE_INVALID", "invalid"],
  ["CARGO_INSURANCE_NOT_OFFERED", "not_offered"],
] satisfies [RefusalReason, CargoInsuranceRejection][]);

export function cargoInsuranceRejection(error: unknown): CargoInsuranceRejection | undefined {
  return insuranceRejections.get(quoteErrorReason(error)?.reason ?? "");
}
