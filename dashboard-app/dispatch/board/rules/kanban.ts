/*
 * Sorts orders into the columns of a kanban board, by driver or by status, and decides what a drop
 * on one of them does. The id of a column ties the two halves together: the builders put a prefix
 * before the driver or status, and the drop rules read it back from there. Nothing here changes an
 * order; a drop yields a description of the action, or undefined.
 */
import { orderAssigneeKey } from "#app/orders";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { sortByPickup } from "./board-orders";

export const KANBAN_GROUP_MODES = ["driver", "status"] as const;
export type KanbanGroupMode = (typeof KANBAN_GROUP_MODES)[number];

export const UNASSIGNED_COLUMN = "unassigned";
const DRIVER_PREFIX = "driver:";
const STATUS_PREFIX = "status:";

type ColumnDriver = { id: string; memberId: string; userId: string; name: string };

/**
 * `driver` is missing on the unassigned column, on status columns, and where orders name somebody
 * who is not among the drivers.
 */
export type KanbanColumnModel<Driver extends ColumnDriver = ColumnDriver> = {
  id: string;
  title: string;
  driver?: Driver;
  orders: Order[];
};

/** First what waits for a dispatcher, then what is due first. */
const sortForColumns = (orders: readonly Order[], stuckIds: ReadonlySet<string>): Order[] =>
  sortByPickup(orders).sort((a, b) => Number(stuckIds.has(b.id)) - Number(stuckIds.has(a.id)));

/** A column for each driver. First what lacks one, then those who have orders. */
export function buildKanbanColumns<Driver extends ColumnDriver>(
  orders: readonly Order[],
  drivers: readonly Driver[],
  unassignedTitle: string,
  stuckIds: ReadonlySet<string>,
): KanbanColumnModel<Driver>[] {
  // Orders are sorted before they are grouped, so each group keeps that order. The empty key
  // collects those without an assignee.
  const byDriver = new Map<string, Order[]>();
  for (const order of sortForColumns(orders, stuckIds)) {
    const key = orderAssigneeKey(order) ?? "";
    byDriver.set(key, [...(byDriver.get(key) ?? []), order]);
  }
  const columns = drivers.map((driver): KanbanColumnModel<Driver> => {
    // Assignments name the membership; older ones only the user.
    const keys = [...new Set([driver.memberId, driver.userId])];
    // The set above keeps a driver whose two ids are equal from getting the same orders twice.
    const own = keys.flatMap((key) => byDriver.get(key) ?? []);
    // What a driver has taken leaves the map, so that the rest belongs to nobody in the list.
    for (const key of keys) byDriver.delete(key);
    return { id: DRIVER_PREFIX + driver.id, title: driver.name || driver.id, driver, orders: own };
  });
  const unassigned = { id: UNASSIGNED_COLUMN, title: unassignedTitle, orders: byDriver.get("") ?? [] };
  byDriver.delete("");
  // Orders of unknown assignees keep a column, or they would vanish from the board. It is named
  // after the first order's snapshot, or after the bare key if that is blank.
  const others = [...byDriver].map(([key, own]) => ({
    id: DRIVER_PREFIX + key,
    title: own[0]?.assignment?.snapshotName.trim() || key,
    orders: own,
  }));
  const isBusy = ({ orders: own }: KanbanColumnModel) => own.length > 0;
  return [unassigned, ...columns.filter(isBusy), ...others, ...columns.filter((column) => !isBusy(column))];
}

/**
 * The sequence of these entries is the sequence of the columns, and their names end up in the
 * column ids. An order in any other status appears in no status column.
 */
const STATUS_COLUMNS = {
  pending: OrderStatus.PENDING,
  accepted: OrderStatus.ACCEPTED,
  in_transit: OrderStatus.IN_TRANSIT,
} as const;

export function buildStatusColumns(
  orders: readonly Order[],
  titleOf: (status: keyof typeof STATUS_COLUMNS) => string,
  stuckIds: ReadonlySet<string>,
): KanbanColumnModel<never>[] {
  const sorted = sortForColumns(orders, stuckIds);
  return Object.entries(STATUS_COLUMNS).map(([name, status]) => ({
    id: STATUS_PREFIX + name,
    title: titleOf(name as keyof typeof STATUS_COLUMNS),
    orders: sorted.filter((order) => order.status === status),
  }));
}

/**
 * An assignment without `driverId` leaves open who gets the order, as when it is dropped on the
 * accepted column.
 */
export type KanbanDropAction = { kind: "assign"; driverId?: string } | { kind: "status"; status: OrderStatus };

export type KanbanDropContext = {
  /** The order may be given to a driver at all. */
  dispatchable: boolean;
  /** The target takes orders. */
  targetAssignable: boolean;
};

/** What it means to drop an order on a column; nothing where it means nothing. */
export function resolveKanbanDrop(
  order: Order,
  columnId: string,
  { dispatchable, targetAssignable }: KanbanDropContext,
): KanbanDropAction | undefined {
  if (!dispatchable) return undefined;
  // A status column is no driver, so `targetAssignable` is not asked here.
  if (columnId.startsWith(STATUS_PREFIX)) return statusDrop(order.status, columnId.slice(STATUS_PREFIX.length));
  if (!targetAssignable || !columnId.startsWith(DRIVER_PREFIX)) return undefined;
  // For `driver:anna` this is `anna`. In the column of an unknown assignee it is the assignee key
  // instead of a driver's id.
  const driverId = columnId.slice(DRIVER_PREFIX.length);
  const { memberId, driverUserId } = order.assignment ?? {};
  // Since the column may carry either sort of id, it is compared with each one the order knows its
  // driver by. A match means the order is already there, and the drop does nothing.
  const isOwn = driverId === memberId || driverId === driverUserId || driverId === orderAssigneeKey(order);
  return driverId && !isOwn && isReassignable(order) ? { kind: "assign", driverId } : undefined;
}

/**
 * Only single steps forward count: pending to accepted, accepted to in transit, in transit to
 * completed. Skipping one or going back gives undefined.
 */
function statusDrop(status: OrderStatus, target: string): KanbanDropAction | undefined {
  if (target === "accepted" && status === OrderStatus.PENDING) return { kind: "assign" };
  if (target === "in_transit" && status === OrderStatus.ACCEPTED) {
    return { kind: "status", status: OrderStatus.IN_TRANSIT };
  }
  if (target === "completed" && status === OrderStatus.IN_TRANSIT) {
    return { kind: "status", status: OrderStatus.COMPLETED };
  }
  return undefined;
}

/** Goods that are on the road stay with their driver; orders on a tour move with it. */
export const isReassignable = ({ status, tourId }: Pick<Order, "status" | "tourId">): boolean =>
  !tourId && (status === OrderStatus.PENDING || status === OrderStatus.ACCEPTED);
