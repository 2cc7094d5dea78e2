/*
 * Works out whether an order can be cancelled for free or for a share of its fare. The checks run
 * from the clearest case to the weakest, and the first that fits decides, so their order is part
 * of the rule. Nothing is stored: the same order can give another quote a minute later.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import {
  CancellationFeeOutcome,
  type CancellationQuote,
  CancellationQuoteSchema,
  type Order,
  OrderTrackingStage,
  PickupReadinessSignal,
} from "#sdk/gen/orders/v1/order_pb";
import { isOfFleet } from "./order-access";

/** So long before the pickup cancelling is free. */
const FREE_MS = 2 * 3_600_000;
/** And so long after a driver was found. */
const REGRET_MS = 3 * 60_000;

/** What cancelling costs now. The nearer the driver is to the pickup, the more of the fare it takes. */
export function cancellationQuote(order: Order, now: Date): CancellationQuote {
  const { FREE, CHARGED } = CancellationFeeOutcome;
  const free = (reason: PickupReadinessSignal, freeUntil?: Date) =>
    create(CancellationQuoteSchema, { outcome: FREE, reason, freeUntil: freeUntil && timestampFromDate(freeUntil) });
  if (isOfFleet(order)) return free(PickupReadinessSignal.NOT_COVERED);
  if (!order.assignment) return free(PickupReadinessSignal.NO_DRIVER);

  const charged = (reason: PickupReadinessSignal, percent: bigint) => {
    const { amountCents = 0n, currency = "EUR" } = order.fareTotal ?? {};
    // Whole cents, rounded down: 50 percent of 999 is 499. An order without a fare gives a fee of
    // 0 EUR.
    const fee = { amountCents: (amountCents * percent) / 100n, currency };
    return create(CancellationQuoteSchema, { outcome: CHARGED, reason, fee });
  };
  // Stands before the grace period, so a driver who reaches the pickup a minute after his
  // assignment still costs half.
  if (order.trackingStage === OrderTrackingStage.AT_PICKUP) return charged(PickupReadinessSignal.DRIVER_AT_PICKUP, 50n);
  if (order.trackingStage === OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP) {
    return charged(PickupReadinessSignal.DRIVER_ON_THE_WAY, 30n);
  }
  // Without a time of assignment this counts from 1970, so the grace period is long over.
  const assignedAt = order.assignment.assignedAt ? timestampMs(order.assignment.assignedAt) : 0;
  const regretUntil = new Date(assignedAt + REGRET_MS);
  if (regretUntil > now) return free(PickupReadinessSignal.JUST_ASSIGNED, regretUntil);
  const freeUntil = new Date(Date.parse(order.scheduledTime) - FREE_MS);
  // For a pickup at 15:00 cancelling is free until 13:00; from 13:00 on it costs 20 percent. A
  // time that cannot be parsed compares as false and is charged too.
  return freeUntil > now
    ? free(PickupReadinessSignal.BEFORE_WINDOW, freeUntil)
    : charged(PickupReadinessSignal.PICKUP_SOON, 20n);
}
