/*
 * Reads the refunds of a paid order that is not cancelled, and maps a refund's status to the
 * translation key of its label.
 */
import { useQuery } from "@connectrpc/connect-query";
import { orderStatusKeyOfEnum } from "#app/orders";
import { paymentsTransport as transport } from "#app/runtime";
import { type Reading, useOrNone } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { PaymentService, type Refund, RefundStatus } from "#sdk/gen/payments/v1/checkout_pb";

const meta = { silent: true };

/**
 * Cancelled refunds share the label of failed ones, and unspecified ones that of pending ones.
 */
const LABEL_KEYS = {
  [RefundStatus.UNSPECIFIED]: "payment.refund.pending",
  [RefundStatus.PENDING]: "payment.refund.pending",
  [RefundStatus.SUCCEEDED]: "payment.refund.processed",
  [RefundStatus.FAILED]: "payment.refund.failed",
  [RefundStatus.CANCELLED]: "payment.refund.failed",
} as const;

/**
 * A status number that the table does not list reads as pending.
 */
export const refundLabelKey = ({ status }: Refund) => LABEL_KEYS[status] ?? "payment.refund.pending";

/** What a customer has got back of an order that goes on, or is delivered. Of a cancelled one its payment tells. */
export function useOrderRefunds({ id: orderId, status, payment }: Order, enabled: boolean): Reading<readonly Refund[]> {
  // An empty paymentId counts as unpaid.
  const isPaid = Boolean(payment?.paymentId) && orderStatusKeyOfEnum(status) !== "cancelled";
  const query = useQuery(
    PaymentService.method.listRefunds,
    { orderId },
    { transport, meta, enabled: enabled && isPaid },
  );
  const { data, ...reading } = useOrNone(query, { refunds: [] });
  // A query that is switched off can still hold cached refunds, so the list is emptied here as
  // well.
  return { ...reading, data: enabled && isPaid ? data?.refunds : [] };
}
