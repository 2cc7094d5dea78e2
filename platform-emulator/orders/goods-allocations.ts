/*
 * Guards how the goods of an order are split over its stops. One check makes sure that a split is
 * complete, the other that it leaves stops alone which the driver has reached. Both throw a
 * refusal naming the line or stop, and change nothing. The second compares with the split stored
 * in the order, so it has to run before the new one is written there.
 */
import { Code } from "@connectrpc/connect";
import type { GoodsAllocation, Order, OrderRouteProgress } from "#sdk/gen/orders/v1/order_pb";
import { refusal } from "../rpc/refusal";
import { findWaypoint, isLoadingStop } from "./order-route";

/** Refuses goods that are loaded without being unloaded, or the other way round. No split at all is fine. */
export function assertGoodsAddUp(order: Order, allocations: readonly GoodsAllocation[]): void {
  if (allocations.length === 0) return;
  // Unknown lines and stops are refused first. The sums below would pass over an entry for an
  // unknown line, and count one at an unknown stop as unloaded.
  for (const allocation of allocations) {
    const metadata = { line_id: allocation.lineId, waypoint_id: allocation.waypoint?.waypointId ?? "" };
    if (!order.shipmentDetails?.lines.some(({ lineId }) => lineId === allocation.lineId)) {
      throw refusal(Code.InvalidArgument, "GOODS_ALLOCATION_LINE_UNKNOWN", "there is no such line", metadata);
    }
    if (!findWaypoint(order, allocation.waypoint)) {
      throw refusal(Code.InvalidArgument, "GOODS_ALLOCATION_WAYPOINT_UNKNOWN", "no such stop", metadata);
    }
  }
  // Goes through the order's lines, not the entries, so a line that was left out of the split is
  // noticed: its sums are 0.
  for (const { lineId, quantityMilli } of order.shipmentDetails?.lines ?? []) {
    const sumOf = (isLoad: boolean) =>
      allocations
        .filter((entry) => entry.lineId === lineId && isLoadAt(order, entry) === isLoad)
        .reduce((sum, entry) => sum + entry.quantityMilli, 0n);
    // Both sides must reach the full quantity. For 5000, loading 3000 and 2000 at two stops and
    // unloading 5000 at a third passes; unloading just 4000 is refused.
    if (sumOf(true) === quantityMilli && sumOf(false) === quantityMilli) continue;
    const metadata = { line_id: lineId };
    throw refusal(Code.InvalidArgument, "GOODS_ALLOCATION_UNBALANCED", "the goods do not add up", metadata);
  }
}

function isLoadAt(order: Order, { waypoint }: GoodsAllocation): boolean {
  const stop = findWaypoint(order, waypoint);
  return stop !== undefined && isLoadingStop(order, stop);
}

/** What was loaded and unloaded where the driver has already been is done. */
export function assertReachedStopsStay(
  order: Order,
  allocations: readonly GoodsAllocation[],
  progress: OrderRouteProgress | undefined,
): void {
  // Without progress there is nothing to protect, and any split passes.
  const reached = progress?.waypoints.filter(({ arrivedAt }) => arrivedAt).map(({ waypoint }) => waypoint?.waypointId);
  for (const waypointId of reached ?? []) {
    const before = quantitiesAt(order, order.goodsAllocations, waypointId);
    // Equal text means the same entries at this stop; what changes at stops still ahead does not
    // matter here.
    if (before === quantitiesAt(order, allocations, waypointId)) continue;
    const metadata = { waypoint_id: waypointId ?? "" };
    throw refusal(Code.FailedPrecondition, "GOODS_ALLOCATION_WAYPOINT_REACHED", "the driver is there", metadata);
  }
}

/** Without a split, everything is loaded at the first stop and unloaded at the last. */
function quantitiesAt(order: Order, allocations: readonly GoodsAllocation[], waypointId: string | undefined): string {
  // Lets an order without a split be compared with one that has it: spelling out that everything
  // is loaded at the first stop changes nothing there. A stop in between yields an empty text.
  const isEnd = [order.routeWaypoints[0], order.routeWaypoints.at(-1)].some((end) => end?.waypointId === waypointId);
  const lines = order.shipmentDetails?.lines ?? [];
  const entries =
    allocations.length > 0
      ? allocations.filter(({ waypoint }) => waypoint?.waypointId === waypointId)
      : lines.filter(() => isEnd);
  // Sorted so that the order of the entries does not count: lines a and b give "a:3000,b:5000"
  // either way.
  return entries
    .map(({ lineId, quantityMilli }) => `${lineId}:${quantityMilli}`)
    .sort()
    .join();
}
