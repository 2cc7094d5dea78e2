/*
 * Turns a refused quote into the reason why its promo code does not count, read from the refusal's
 * metadata. Any other error gives undefined, while a refusal with missing or malformed details
 * still counts as "unavailable".
 */
import { refusedFor } from "#app/runtime";

/** Why a promo code does not count for an order. */
export type VoucherRejection =
  | { kind: "first_booking_only" | "expired" | "not_started" | "unavailable" }
  | { kind: "minimum_transport" | "minimum_booking"; minimumCents: number }
  | { kind: "account_type"; accountType: "personal" | "business" };

const MAX_MINIMUM_CENTS = 20_000_000;

export function voucherRejection(error: unknown): VoucherRejection | undefined {
  const refusal = refusedFor(error, "ORDER_QUOTE_VOUCHER_UNAVAILABLE");
  if (!refusal) return undefined;
  const { voucher_reason: kind, minimum_cents: minimum, account_type: accountType } = refusal.metadata;
  switch (kind) {
    case "first_booking_only":
    case "expired":
    case "not_started":
      return { kind };
    case "minimum_transport":
    case "minimum_booking": {
      // Only digits count: "5000" gives 5000, while "-1", "1.5" or a missing value become 0 and
      // end as "unavailable" below.
      const minimumCents = typeof minimum === "string" && /^\d+$/.test(minimum) ? Number(minimum) : 0;
      if (minimumCents > 0 && minimumCents <= MAX_MINIMUM_CENTS) return { kind, minimumCents };
      break;
    }
    case "account_type":
      if (accountType === "personal" || accountType === "business") return { kind, accountType };
  }
  return { kind: "unavailable" };
}
