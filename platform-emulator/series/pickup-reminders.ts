/*
 * Finds accepted orders of a series with an assigned driver whose pickup lies at most an hour
 * ahead, and sends that driver a notice once per pickup time.
 */
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Backend } from "../backend";
import { notifyAboutOrder } from "../notifications/order-notices";

const REMINDER_MS = 3_600_000;

/** Reminds the drivers of a series an hour before each pickup. */
export function remindDrivers(backend: Backend, now: Date): void {
  const { orders, values } = backend.store;
  for (const order of orders.list()) {
    const { id, seriesId, status, assignment, scheduledTime } = order;
    if (!seriesId || !assignment?.driverUserId || status !== OrderStatus.ACCEPTED) continue;
    const untilPickupMs = Date.parse(scheduledTime) - now.getTime();
    const key = `pickup-reminder/${id}`;
    // An unreadable time gives NaN and is passed over here. The mark holds the pickup time, so an
    // order moved to another time gets a new reminder.
    if (!(untilPickupMs > 0 && untilPickupMs <= REMINDER_MS) || values.get(key) === scheduledTime) continue;
    values.set(key, scheduledTime);
    notifyAboutOrder(backend, assignment.driverUserId, "order.pickup_reminder", order);
  }
}
