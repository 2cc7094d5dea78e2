import {
  carriesForeignOrder,
  currentOrderRouteStops,
  formatOrderReference,
  hasOrderAssignee,
  isDispatchedBy,
  isOpenOrderStatus,
  isOrderOwnedBy,
  plannedPickup,
  trackingStageKey,
} from "#app/orders";
import { contractorEngagementState } from "#app/orders/carriers";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** What a dispatcher still has to do with an order: find somebody, wait, or watch. */
export type BoardOrderGroup = "open" | "planned" | "underWay";
export const BOARD_ORDER_GROUPS = ["open", "planned", "underWay"] as const satisfies BoardOrderGroup[];

const ON_THE_ROAD = ["driver_en_route_to_pickup", "at_pickup", "en_route", "at_waypoint"];

export function boardOrderGroup(order: Order, organizationId: string): BoardOrderGroup {
  const stage = trackingStageKey(order.trackingStage);
  if (order.status === OrderStatus.IN_TRANSIT || (stage && ON_THE_ROAD.includes(stage))) return "underWay";
  const isWithSomebody = hasOrderAssignee(order) || contractorEngagementState(order, organizationId) !== null;
  return isWithSomebody ? "planned" : "open";
}

/** The orders that a fleet has to see to. Offers of others wait in a place of their own. */
export function belongsOnBoard(order: Order, organizationId: string): boolean {
  return (
    isOpenOrderStatus(order.status) &&
    (isOrderOwnedBy(order, organizationId) || carriesForeignOrder(order, organizationId))
  );
}

/** Whether the fleet says who drives: also for somebody else's order, while what it has given away is no longer its own. */
export const takesDriver = (order: Order, organizationId: string): boolean =>
  isDispatchedBy(order, organizationId) || !isOrderOwnedBy(order, organizationId);

function pickupTime(order: Order): number {
  const { start, end } = plannedPickup(order);
  return (start ?? end)?.getTime() ?? Number.NEGATIVE_INFINITY;
}

/** What has no time is due at once. */
export const isDueBefore = (order: Order, momentMs: number): boolean => pickupTime(order) < momentMs;

/** What is due first stands first; what has no time is due at once. */
export function sortByPickup(orders: readonly Order[]): Order[] {
  const timed = orders.map((order) => ({ order, time: pickupTime(order) }));
  timed.sort((a, b) => (a.time === b.time ? (a.order.id < b.order.id ? -1 : 1) : a.time < b.time ? -1 : 1));
  return timed.map(({ order }) => order);
}

const GROUP_RANKS: Record<BoardOrderGroup, number> = { open: 0, underWay: 1, planned: 2 };

/** `isStuck`: its driver waits for a decision. */
export type BoardOrder = { order: Order; group: BoardOrderGroup; isStuck?: boolean };

/**
 * Orders as a dispatcher goes through them: first those whose driver waits for him, then those that lack one, then what is on
 * the road, then the plan.
 */
export function sortBoardOrders(
  orders: readonly Order[],
  organizationId: string,
  stuck: ReadonlySet<string> = new Set(),
): BoardOrder[] {
  const rank = ({ group, isStuck }: BoardOrder) => (isStuck ? -1 : GROUP_RANKS[group]);
  return sortByPickup(orders)
    .map((order) => ({ order, group: boardOrderGroup(order, organizationId), isStuck: stuck.has(order.id) }))
    .sort((a, b) => rank(a) - rank(b));
}

/** Shorter texts occur in too many ids by chance. */
const MIN_ID_PART_LENGTH = 6;

export function matchesBoardSearch(order: Order, search: string): boolean {
  const wanted = search.trim().toLowerCase();
  if (!wanted) return true;
  const { assignment, crmContext, internalReference } = order;
  return [
    formatOrderReference(order.id),
    wanted.length >= MIN_ID_PART_LENGTH ? order.id : undefined,
    internalReference,
    crmContext?.crmAccountDisplayName,
    assignment?.snapshotName,
    ...currentOrderRouteStops(order).flatMap(({ name, address }) => [name, address]),
  ].some((text) => text?.toLowerCase().includes(wanted));
}
