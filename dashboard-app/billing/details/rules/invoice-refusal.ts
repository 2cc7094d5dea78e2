import { Code, ConnectError } from "@connectrpc/connect";
import { byReason } from "#app/runtime";

/** Why an order gets no invoice yet, as the key of the text that says so. */
export const invoiceRefusalKey = (error: unknown) =>
  byReason(error, {
    ORDER_NOT_COMPLETED: "order_not_completed",
    PAYMENT_PENDING: "payment_pending",
    ALREADY_REQUESTED: "already_requested",
    ALREADY_ISSUED: "already_issued",
    BILLING_DETAILS_REQUIRED: "billing_details_required",
    FORBIDDEN: "forbidden",
  }) ?? (ConnectError.from(error).code === Code.PermissionDenied ? "forbidden" : "unknown");
