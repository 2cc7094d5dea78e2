import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import {
  type EarningsActivity,
  EarningsActivitySchema,
  type EarningsBreakdown,
  EarningsBreakdownSchema,
} from "#sdk/gen/payments/v1/wallet_pb";
import type { Backend } from "../backend";
import { moneyOf } from "../orders/order-money";
import { settlementOf } from "../orders/settlement";
import { fieldsOf } from "../store/fields-of";
import type { Store } from "../store/store";
import { bookMovement, releasePending } from "./ledger";

/** Customers may object for so long before their money is the carrier's. */
const HOLD_MS = 2 * 86_400_000;

const completedAt = ({ updatedAt }: Order) => (updatedAt ? timestampDate(updatedAt) : new Date(0));

/**
 * Credits a carrier with the marketplace orders that it has completed since anybody asked, and frees what was held long
 * enough.
 */
export function bookEarnings(store: Store, organizationId: string, now: Date): void {
  const isNew = ({ id, status, origin, assignment }: Order) =>
    assignment?.organizationId === organizationId &&
    status === OrderStatus.COMPLETED &&
    origin === OrderOrigin.MARKETPLACE &&
    !store.earnings.get(`earning-${id}`);
  const completed = store.orders.list().filter(isNew);
  completed.sort((a, b) => completedAt(a).getTime() - completedAt(b).getTime());
  for (const order of completed) bookOrder(store, organizationId, order, now);

  for (const activity of store.earnings.list(organizationId)) {
    const entry = store.ledgerEntries.get(activity.id);
    if (entry?.effectiveStatus !== "pending" || now.getTime() - Date.parse(activity.createdAt) < HOLD_MS) continue;
    releasePending(store, organizationId, entry);
    activity.effectiveStatus = "settled";
  }
}

function bookOrder(store: Store, organizationId: string, order: Order, now: Date): void {
  const { summary } = order.settlement ?? settlementOf(order);
  if (!summary) return;
  const breakdown = create(EarningsBreakdownSchema, fieldsOf(summary));
  const at = completedAt(order);
  // Cash is in the driver's hands already. What of it is the platform's is taken from his balance.
  const balanceCents = breakdown.netCents - moneyOf(order).cash;
  const isOwed = order.paymentMethod === "cash" && balanceCents <= 0n;
  const isHeld = !isOwed && now.getTime() - at.getTime() < HOLD_MS;
  recordActivity(store, organizationId, {
    id: `earning-${order.id}`,
    kind: isOwed ? EarningsEntryType.CASH_COLLECTION : EarningsEntryType.ORDER_EARNINGS,
    amountCents: isOwed ? -balanceCents : balanceCents,
    direction: isOwed ? "debit" : "credit",
    status: isHeld ? "pending" : "settled",
    purpose: isOwed ? "cash_platform_take" : "order_earnings",
    at,
    orderId: order.id,
    breakdown,
  });
}

export const tipId = (orderId: string) => `tip-${orderId}`;

/** A tip comes later than what the order earned, and is not shared with anybody. */
export function bookTip({ store, clock }: Pick<Backend, "store" | "clock">, order: Order, tipCents: bigint): void {
  const organizationId = order.assignment?.organizationId ?? "";
  bookEarnings(store, organizationId, clock.now());
  recordActivity(store, organizationId, {
    id: tipId(order.id),
    kind: EarningsEntryType.ORDER_EARNINGS,
    amountCents: tipCents,
    direction: "credit",
    purpose: "order_earnings",
    at: clock.now(),
    orderId: order.id,
    breakdown: create(EarningsBreakdownSchema, { grossCents: tipCents, tipCents, netCents: tipCents }),
  });
}

type Activity = Pick<Parameters<typeof bookMovement>[2], "direction" | "amountCents" | "purpose" | "at"> & {
  id: string;
  kind: EarningsEntryType;
  status?: "settled" | "pending";
  orderId?: string;
  payoutMethod?: "standard" | "instant";
  breakdown?: EarningsBreakdown;
};

/** Writes down what a carrier earned, paid or was paid, in its earnings and in its balance. */
export function recordActivity(store: Store, organizationId: string, activity: Activity): EarningsActivity {
  const { purpose, at, status = "settled", ...fields } = activity;
  const { id, direction, amountCents, orderId } = fields;
  const details = orderId ? { order_id: orderId } : undefined;
  bookMovement(store, organizationId, { id, direction, amountCents, status, purpose, at, details });
  const record = create(EarningsActivitySchema, {
    ...fields,
    currency: "EUR",
    status,
    effectiveStatus: status,
    createdAt: at.toISOString(),
  });
  return store.earnings.put(id, record, organizationId);
}

/** A carrier's earnings of a period, newest first. The end does not belong to it. */
export function earningsBetween(store: Store, organizationId: string, start: string, end: string): EarningsActivity[] {
  const from = Date.parse(start) || 0;
  const to = Date.parse(end) || Number.POSITIVE_INFINITY;
  return store.earnings
    .list(organizationId)
    .filter(({ createdAt }) => Date.parse(createdAt) >= from && Date.parse(createdAt) < to)
    .sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));
}
