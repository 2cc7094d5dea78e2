import { Code, ConnectError } from "@connectrpc/connect";
import { errorReasons } from "#app/runtime";

const REFUSALS = [
  "order_not_completed",
  "payment_pending",
  "already_requested",
  "already_issued",
  "billing_details_required",
  "forbidden",
] as const;

/** Why an order gets no invoice yet, as the key of the text that says so. */
export function invoiceRefusalKey(error: unknown): (typeof REFUSALS)[number] | "unknown" {
  const reasons = errorReasons(error).map(({ reason }) => reason.toLowerCase());
  const known = REFUSALS.find((key) => reasons.includes(key));
  return known ?? (ConnectError.from(error).code === Code.PermissionDenied ? "forbidden" : "unknown");
}
