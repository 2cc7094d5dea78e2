import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { RefundSchema, RefundStatus } from "#sdk/gen/payments/v1/checkout_pb";
import type { Backend } from "../backend";
import { isOfFleet } from "../orders/order-access";
import { moneyOf } from "../orders/order-money";
import { paidOnPage } from "./open-payments";

/** Gives a cancelled order's money back, less the fee that is kept. */
export function refundOrder(backend: Backend, order: Order, keptCents: bigint, reason: string): void {
  // Whoever has paid the platform has paid or got back each difference.
  const paidCents = isOfFleet(order) ? paidOnPage(backend.store, order) : moneyOf(order).due;
  refundPayment(backend, order, order.payment?.paymentId ?? "", paidCents - keptCents, reason);
  settleLedger(backend.store, order, keptCents);
}

/** Gives the money of one payment back. */
export function refundPayment(
  { store, clock }: Backend,
  order: Order,
  paymentIntentId: string,
  amountCents: bigint,
  reason = "",
): void {
  const now = timestampFromDate(clock.now());
  const refund = create(RefundSchema, {
    id: randomUUID(),
    orderId: order.id,
    paymentIntentId,
    amount: { amountCents, currency: order.fareTotal?.currency || "EUR" },
    reason,
    status: RefundStatus.SUCCEEDED,
    createdAt: now,
    completedAt: now,
  });
  store.refunds.put(refund.id, refund, order.id);
}

/** The reserved part of a balance is spent for an order, and what is left of it is free again. */
export function settleLedger(store: Backend["store"], order: Order, spentCents: bigint): void {
  const entry = store.ledgerEntries.get(order.payment?.paymentId ?? "");
  const totals = store.ledgers.get(order.organizationId);
  if (entry?.effectiveStatus !== "reserved" || !totals) return;
  totals.pendingCents -= entry.amountCents;
  totals.availableCents += entry.amountCents - spentCents;
  totals.balanceCents -= spentCents;
  entry.effectiveStatus = spentCents > 0n ? "settled" : "voided";
  if (spentCents > 0n) entry.amountCents = spentCents;
}
