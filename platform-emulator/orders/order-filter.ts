import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, type OrderOrigin, PackageScanKind } from "#sdk/gen/orders/v1/order_pb";
import { momentOf } from "../series/days";
import { orderPlaces } from "./order-route";

/** What a list of orders can be narrowed by. Empty fields narrow nothing. */
export type OrderFilter = {
  /** "active" or a status in lower case. */
  statusFilter?: string;
  q?: string;
  /** When the order was made. */
  from?: string;
  to?: string;
  /** When it is to be driven. */
  scheduledFrom?: string;
  scheduledTo?: string;
  activeOnly?: boolean;
  packageExceptionsOnly?: boolean;
  originFilter?: OrderOrigin;
  onTour?: boolean;
  unassignedOnly?: boolean;
  unscheduledOnly?: boolean;
};

const STATUSES: Record<string, OrderStatus[]> = {
  active: [OrderStatus.PENDING, OrderStatus.ACCEPTED, OrderStatus.IN_TRANSIT],
  pending: [OrderStatus.PENDING],
  accepted: [OrderStatus.ACCEPTED],
  in_transit: [OrderStatus.IN_TRANSIT],
  completed: [OrderStatus.COMPLETED],
  cancelled: [OrderStatus.CANCELLED],
};

const time = (text: string | undefined, otherwise: number) => {
  const value = Date.parse(text ?? "");
  return Number.isNaN(value) ? otherwise : value;
};

const DAY = /^\d{4}-\d{2}-\d{2}$/;

/** Whether a moment, which is only read when it matters, lies within a period. A day alone means all of it, in Germany. */
function period(from = "", to = ""): (read: () => number) => boolean {
  if (!from && !to) return () => true;
  const start = DAY.test(from) ? momentOf(from, "00:00").getTime() : time(from, Number.NEGATIVE_INFINITY);
  const end = DAY.test(to) ? momentOf(to, "24:00").getTime() - 1 : time(to, Number.POSITIVE_INFINITY);
  return (read) => {
    const moment = read();
    return moment >= start && moment <= end;
  };
}

/** Tells which orders match. Its days are read once for all of them. */
export function orderFilter(filter: OrderFilter): (order: Order) => boolean {
  const isMadeThen = period(filter.from, filter.to);
  const isDrivenThen = period(filter.scheduledFrom, filter.scheduledTo);
  return (order) =>
    matches(order, filter) &&
    isMadeThen(() => secondsOf(order) * 1000) &&
    isDrivenThen(() => Date.parse(order.scheduledTime));
}

function matches(order: Order, filter: OrderFilter): boolean {
  const wantedStatus = filter.activeOnly ? "active" : (filter.statusFilter ?? "").trim().toLowerCase();
  const statuses = STATUSES[wantedStatus.replace(/^order_status_/, "")];
  if (statuses && !statuses.includes(order.status)) return false;
  if (filter.originFilter !== undefined && order.origin !== filter.originFilter) return false;
  if (filter.onTour !== undefined && !!order.tourId !== filter.onTour) return false;
  if (filter.unassignedOnly && order.assignment) return false;
  if (filter.unscheduledOnly && order.scheduledTime) return false;
  if (filter.packageExceptionsOnly && !order.packageScans.some(({ kind }) => kind === PackageScanKind.EXCEPTION)) {
    return false;
  }
  return matchesText(order, filter.q ?? "");
}

/** People search by the short reference ("#" and six characters), their own reference, a name or a part of an address. */
function matchesText(order: Order, text: string): boolean {
  const wanted = text.trim().toLowerCase().replace(/^#/, "");
  if (!wanted) return true;
  return [
    order.id,
    order.id.replaceAll("-", ""),
    order.internalReference,
    order.shipmentDetails?.referenceNumber,
    order.contact?.name,
    order.crmContext?.crmAccountDisplayName,
    ...orderPlaces(order).map(({ address }) => address),
    ...order.waypointDetails.flatMap(({ placeName, contact }) => [placeName, contact?.name]),
    ...(order.crmContext?.stopContexts ?? []).map((stop) => stop.crmAccountDisplayName),
  ].some((entry) => entry?.toLowerCase().includes(wanted));
}

const secondsOf = ({ createdAt }: Order) => Number(createdAt?.seconds ?? 0);

const OPEN_STATUSES = STATUSES.active ?? [];
const pickupOf = ({ scheduledTime, createdAt }: Order) =>
  Date.parse(scheduledTime) || Number(createdAt?.seconds ?? 0) * 1000;

/** As lists show them: what is still to be driven by its pickup, then what is finished, the latest first. */
export function nextFirst(one: Order, other: Order): number {
  const isOpen = OPEN_STATUSES.includes(one.status);
  const finishedLast = Number(OPEN_STATUSES.includes(other.status)) - Number(isOpen);
  const later = pickupOf(one) - pickupOf(other);
  return finishedLast || (isOpen ? later : -later) || (one.id < other.id ? -1 : 1);
}

/** Newest first, and from one moment by id, so that pages neither repeat nor miss an order. */
export const newestFirst = (one: Order, other: Order) =>
  secondsOf(other) - secondsOf(one) || (one.id < other.id ? -1 : 1);
