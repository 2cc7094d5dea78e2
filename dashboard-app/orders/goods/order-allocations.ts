import { Code, ConnectError } from "@connectrpc/connect";
import { quoteErrorReason } from "#app/runtime";
import { type Order, type ShipmentDetails, StopActivity } from "#sdk/gen/orders/v1/order_pb";
import { routeStops, stopActivityOf } from "../rules/route-waypoints";
import type { AllocationEntry, AllocationWaypoint } from "./goods-allocations";
import { resolveLineQuantityMilli } from "./milli-quantity";

/** In thousandths; 0 for a line that moves as a whole. */
export const expectedLineMilli = ({
  quantityMilli,
  quantity,
}: Pick<ShipmentDetails["lines"][number], "quantityMilli" | "quantity">): bigint =>
  resolveLineQuantityMilli(quantityMilli, quantity);

/** Where goods of a placed order can be loaded and unloaded. */
export function allocationWaypoints(
  { routeWaypoints, stopActivities }: Pick<Order, "routeWaypoints" | "stopActivities">,
  reachedWaypointIds: ReadonlySet<string> = new Set(),
): AllocationWaypoint[] {
  return routeWaypoints.flatMap((waypoint, position) => {
    const { waypointId: key, index } = waypoint;
    if (!key) return [];
    const isLast = position === routeWaypoints.length - 1;
    const isLoading = !isLast && stopActivityOf({ stopActivities }, waypoint) === StopActivity.LOAD;
    return { key, index, activity: isLoading ? "load" : "unload", locked: reachedWaypointIds.has(key) };
  });
}

export const storedAllocations = ({ goodsAllocations }: Pick<Order, "goodsAllocations">): AllocationEntry[] =>
  goodsAllocations.map(({ lineId, waypoint, quantityMilli }) => ({
    line: lineId,
    waypoint: waypoint?.waypointId ?? "",
    quantityMilli,
  }));

/** The address of each waypoint, by its position in the route. */
export const waypointAddresses = (order: Pick<Order, "pickup" | "stops" | "dropoff">): string[] =>
  routeStops(order).map(({ location }) => location?.address ?? "");

/** A split is worth showing once there is one, or where it can be made between several stops. */
export function shouldShowGoodsAllocations(
  { shipmentDetails, goodsAllocations, stops }: Pick<Order, "shipmentDetails" | "goodsAllocations" | "stops">,
  editable: boolean,
): boolean {
  if (!shipmentDetails?.lines.length) return false;
  return goodsAllocations.length > 0 || (editable && stops.length > 0);
}

export function goodsAllocationErrorInfo(error: unknown) {
  const info = quoteErrorReason(error);
  return {
    reason: info?.reason ?? "",
    lineId: info?.metadata.line_id ?? "",
    waypointId: info?.metadata.waypoint_id ?? "",
  };
}

export type GoodsAllocationErrorKey = "reached" | "invalidLine" | "invalid" | "stale" | "unavailable" | "saveFailed";

const keysByCode: Partial<Record<Code, GoodsAllocationErrorKey>> = {
  [Code.Aborted]: "stale",
  [Code.FailedPrecondition]: "reached",
  [Code.InvalidArgument]: "invalid",
  [Code.Unimplemented]: "unavailable",
};

/** Why a split was not saved, as a key of `goodsAllocations.errors`. */
export function goodsAllocationErrorKey(error: unknown): GoodsAllocationErrorKey {
  const { reason, lineId } = goodsAllocationErrorInfo(error);
  if (reason === "GOODS_ALLOCATION_WAYPOINT_REACHED") return "reached";
  if (reason.startsWith("GOODS_ALLOCATION")) return lineId ? "invalidLine" : "invalid";
  return keysByCode[ConnectError.from(error).code] ?? "saveFailed";
}
