import { formatOrderReference } from "#app/orders";
import type { Tour, TourStop } from "#sdk/gen/orders/v1/tour_pb";
import type { useTranslations } from "#ui/environment";
import { type OrdersById, tourStopName } from "./tour-stop-name";

/** Whether a stop may stand where somebody wants to put it. */
export type StopMoveCheck = {
  valid: boolean;
  /** "precedence": an order would be unloaded before it is loaded. */
  reason?: "precedence" | "locked";
  /** The stops of that order, by their waypoint ids. */
  dependency?: { orderId: string; before: string; after: string };
};

/** Says why a stop may not stand there. */
export function formatStopConstraintError(
  tour: Pick<Tour, "stops">,
  { valid, reason, dependency }: StopMoveCheck,
  orders: OrdersById,
  t: ReturnType<typeof useTranslations<"fleetScheduler.tourPlanner">>,
  movedStopId: string,
): string {
  if (valid || reason !== "precedence") return t("errors.lockedStop");
  const stopAt = (waypointId: string | undefined): TourStop | undefined =>
    tour.stops.find(({ orderId, waypoint }) => orderId === dependency?.orderId && waypoint?.waypointId === waypointId);
  const before = dependency && stopAt(dependency.before);
  const after = dependency && stopAt(dependency.after);
  if (!before || !after) return t("errors.stopOrder");

  const nameOf = (stop: TourStop) => tourStopName(stop, orders.get(stop.orderId));
  if (after.stopId === movedStopId) return t("errors.comeAfter", { stop: nameOf(before) });
  if (before.stopId === movedStopId) return t("errors.comeBefore", { stop: nameOf(after) });
  return t("errors.dependency", {
    before: nameOf(before),
    after: nameOf(after),
    reference: formatOrderReference(orders.get(before.orderId)?.id ?? before.orderId),
  });
}
