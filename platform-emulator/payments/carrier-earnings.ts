import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { CashCollectionOutcome, type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import { type EarningsActivity, EarningsActivitySchema } from "#sdk/gen/payments/v1/wallet_pb";
import { settlementOf } from "../orders/settlement";
import type { Store } from "../store/store";
import { bookMovement, releasePending } from "./ledger";

/** Customers may object for so long before their money is the carrier's. */
const HOLD_MS = 2 * 86_400_000;

const completedAt = ({ updatedAt }: Order) => (updatedAt ? timestampDate(updatedAt) : new Date(0));

/** Cash is in the driver's hands already; what the platform gets of it is taken from the balance. */
const isPaidInCash = ({ paymentMethod }: Order) => paymentMethod === "cash";

/**
 * Credits a carrier with the marketplace orders that it has completed since anybody asked, and frees what was held long
 * enough.
 */
export function bookEarnings(store: Store, organizationId: string, now: Date, inCash = isPaidInCash): void {
  const isNew = ({ id, status, origin, assignment }: Order) =>
    assignment?.organizationId === organizationId &&
    status === OrderStatus.COMPLETED &&
    origin === OrderOrigin.MARKETPLACE &&
    !store.earnings.get(`earning-${id}`);
  const completed = store.orders.list().filter(isNew);
  completed.sort((a, b) => completedAt(a).getTime() - completedAt(b).getTime());
  for (const order of completed) bookOrder(store, organizationId, order, now, inCash(order));

  for (const activity of store.earnings.list(organizationId)) {
    const entry = store.ledgerEntries.get(activity.id);
    if (entry?.effectiveStatus !== "pending" || now.getTime() - Date.parse(activity.createdAt) < HOLD_MS) continue;
    releasePending(store, organizationId, entry);
    activity.effectiveStatus = "settled";
  }
}

type Shares = Omit<NonNullable<EarningsActivity["breakdown"]>, "$typeName" | "$unknown">;

/** What the driver holds of an order. Until he says otherwise, he got what was agreed. */
function cashOf({ cashCollection, fareTotal }: Order): bigint {
  const { outcome, reportedAmount, expectedAmount } = cashCollection ?? {};
  if (outcome === CashCollectionOutcome.NOT_COLLECTED) return 0n;
  if (outcome === CashCollectionOutcome.COLLECTED_PARTIAL) return reportedAmount?.amountCents ?? 0n;
  return (reportedAmount ?? expectedAmount ?? fareTotal)?.amountCents ?? 0n;
}

/** How an order is shared out when its driver got less than agreed: his earnings first, what is left for the platform. */
function shareOf(cashCents: bigint, agreed: Shares): Shares {
  if (cashCents >= agreed.grossCents) return agreed;
  const platformFeeCents = cashCents > agreed.netCents ? cashCents - agreed.netCents : 0n;
  const { customerFeeCents: wanted } = agreed;
  const customerFeeCents = platformFeeCents < wanted ? platformFeeCents : wanted;
  return {
    grossCents: cashCents,
    tipCents: 0n,
    netCents: cashCents - platformFeeCents,
    platformFeeCents,
    customerFeeCents,
    commissionCents: platformFeeCents - customerFeeCents,
  };
}

function bookOrder(store: Store, organizationId: string, order: Order, now: Date, inCash: boolean): void {
  const { summary } = order.settlement ?? settlementOf(order);
  if (!summary) return;
  const at = completedAt(order);
  const isHeld = now.getTime() - at.getTime() < HOLD_MS;
  const { grossCents = 0n, tipCents = 0n, netCents = 0n } = summary;
  const { platformFeeCents = 0n, customerFeeCents = 0n, commissionCents = 0n } = summary;
  const agreed = { grossCents, tipCents, netCents, platformFeeCents, customerFeeCents, commissionCents };
  const breakdown = inCash ? shareOf(cashOf(order), agreed) : agreed;
  recordActivity(store, organizationId, {
    id: `earning-${order.id}`,
    kind: inCash ? EarningsEntryType.CASH_COLLECTION : EarningsEntryType.ORDER_EARNINGS,
    amountCents: inCash ? breakdown.platformFeeCents : breakdown.netCents,
    direction: inCash ? "debit" : "credit",
    status: isHeld && !inCash ? "pending" : "settled",
    purpose: inCash ? "cash_platform_take" : "order_earnings",
    at,
    orderId: order.id,
    breakdown,
  });
}

type Activity = Pick<Parameters<typeof bookMovement>[2], "direction" | "amountCents" | "purpose" | "at"> & {
  id: string;
  kind: EarningsEntryType;
  status?: "settled" | "pending";
  orderId?: string;
  payoutMethod?: "standard" | "instant";
  breakdown?: Shares;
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
