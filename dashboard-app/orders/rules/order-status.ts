/*
 * Turns order statuses and tracking stages, which arrive as enum numbers or as text, into the
 * string keys declared here. A number is looked up directly in a map; text is first normalized,
 * stripped of its enum prefix and then looked up in a map of words. A value that the maps do not
 * list gives undefined, and only orderStatusKeyOfEnum replaces that with "pending". The two
 * predicates at the end compare the enum itself and do not use the keys.
 */
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";

export type OrderStatusKey = "pending" | "accepted" | "in_transit" | "completed" | "cancelled";

export type TrackingStageKey =
  | "finding_driver"
  | "driver_assigned"
  | "driver_en_route_to_pickup"
  | "at_pickup"
  | "en_route"
  | "at_waypoint"
  | "delivered"
  | "cancelled";

/** A value of an enum as it arrives: a number in messages, a name in events and JSON. */
export type EnumToken = number | string | null | undefined;

const statusKeys = new Map<number, OrderStatusKey>([
  [OrderStatus.UNSPECIFIED, "pending"],
  [OrderStatus.PENDING, "pending"],
  [OrderStatus.ACCEPTED, "accepted"],
  [OrderStatus.IN_TRANSIT, "in_transit"],
  [OrderStatus.COMPLETED, "completed"],
  [OrderStatus.CANCELLED, "cancelled"],
]);

/**
 * Several words may lead to one key: "assigned" counts as accepted, "delivered" as completed, and
 * both spellings of cancelled are understood.
 */
const statusWords = new Map<string, OrderStatusKey>([
  ["pending", "pending"],
  ["accepted", "accepted"],
  ["assigned", "accepted"],
  ["in_transit", "in_transit"],
  ["intransit", "in_transit"],
  ["completed", "completed"],
  ["delivered", "completed"],
  ["cancelled", "cancelled"],
  ["canceled", "cancelled"],
]);

const stageKeys = new Map<number, TrackingStageKey>([
  [OrderTrackingStage.FINDING_DRIVER, "finding_driver"],
  [OrderTrackingStage.DRIVER_ASSIGNED, "driver_assigned"],
  [OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP, "driver_en_route_to_pickup"],
  [OrderTrackingStage.AT_PICKUP, "at_pickup"],
  [OrderTrackingStage.EN_ROUTE, "en_route"],
  [OrderTrackingStage.AT_WAYPOINT, "at_waypoint"],
  [OrderTrackingStage.DELIVERED, "delivered"],
  [OrderTrackingStage.CANCELLED, "cancelled"],
]);

/**
 * Built from the values of stageKeys, so a stage added there is understood as text too. Only the
 * second spelling of cancelled has to be listed by hand.
 */
const stageWords = new Map<string, TrackingStageKey>([
  ...[...stageKeys.values()].map((key) => [key, key] as const),
  ["canceled", "cancelled"],
]);

/** An enum name without its package, in the spelling of our keys. */
export function normalizeEnumToken(text: string): string {
  // Trimming and lower-casing come first because the package pattern is in lower case and anchored
  // to the start. "orders.v1.ORDER_STATUS_IN_TRANSIT" becomes "order_status_in_transit"; the enum
  // prefix is left for the caller to remove.
  return text
    .trim()
    .toLowerCase()
    .replaceAll("-", "_")
    .replace(/^orders?\.v1\./, "");
}

/** The status of an order, or nothing when the value is none. */
export function orderStatusKey(status: EnumToken): OrderStatusKey | undefined {
  // Numbers are handled before the truthiness test below, which would otherwise discard 0.
  if (typeof status === "number") return statusKeys.get(status);
  return status ? statusWords.get(normalizeEnumToken(status).replace(/^order_status_/, "")) : undefined;
}

export function orderStatusKeyOfEnum(status: OrderStatus | undefined): OrderStatusKey {
  // The fallback covers a missing status as well as a number that statusKeys does not list.
  return orderStatusKey(status) ?? "pending";
}

/** How far the driver has come, or nothing when the value says nothing. */
export function trackingStageKey(stage: EnumToken): TrackingStageKey | undefined {
  if (typeof stage === "number") return stageKeys.get(stage);
  return stage ? stageWords.get(normalizeEnumToken(stage).replace(/^order_tracking_stage_/, "")) : undefined;
}

/** The stage of whatever carries one. */
export function trackingStageOfOrder(order: object): TrackingStageKey | undefined {
  const stage = "trackingStage" in order ? order.trackingStage : undefined;
  // The property may hold anything, so only numbers and strings are passed on.
  return typeof stage === "number" || typeof stage === "string" ? trackingStageKey(stage) : undefined;
}

export const isActiveOrderStatus = (status: OrderStatus): boolean =>
  status === OrderStatus.ACCEPTED || status === OrderStatus.IN_TRANSIT;

/**
 * UNSPECIFIED is not open here, although its key is "pending".
 */
export const isOpenOrderStatus = (status: OrderStatus): boolean =>
  status === OrderStatus.PENDING || isActiveOrderStatus(status);
