import { hasOrderAssignee } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourStatus } from "#sdk/gen/orders/v1/tour_pb";

/** One row of the schedule: a driver, what has none yet, or what belongs to somebody who is no driver of the fleet. */
export type SchedulerLane = {
  id: string;
  label: string;
  isUnassigned?: true;
  isUnknown?: true;
  status?: string;
  /** Why the fleet's own rules keep this driver from driving. */
  blockedReason?: string | undefined;
};

type Driver = { id: string; memberId: string; userId: string; name: string; status: string };
type Person = { memberId: string; driverUserId: string };
type CompanyRules = { driver: (id: string) => string | undefined };

export const UNASSIGNED_LANE = "unassigned";
export const UNKNOWN_LANE = "unknown";

/** Records name a driver by his membership, older ones by his user. */
export function findLaneDriver<Found extends Pick<Driver, "id" | "memberId" | "userId">>(
  drivers: readonly Found[],
  person: Partial<Person> | undefined,
): Found | undefined {
  const memberId = person?.memberId?.trim();
  const userId = person?.driverUserId?.trim();
  return (
    (memberId && drivers.find((driver) => [driver.memberId, driver.id, driver.userId].includes(memberId))) ||
    (userId && drivers.find((driver) => driver.userId === userId)) ||
    undefined
  );
}

export function laneOfOrder(order: Pick<Order, "assignment">, drivers: readonly Driver[]): string {
  if (!hasOrderAssignee(order)) return UNASSIGNED_LANE;
  return findLaneDriver(drivers, order.assignment)?.id ?? UNKNOWN_LANE;
}

type TourDriver = Pick<Tour, "assignedMemberId" | "assignedDriverUserId">;

export function laneOfTour({ assignedMemberId, assignedDriverUserId }: TourDriver, drivers: readonly Driver[]): string {
  if (!assignedMemberId.trim() && !assignedDriverUserId.trim()) return UNASSIGNED_LANE;
  const person = { memberId: assignedMemberId, driverUserId: assignedDriverUserId };
  return findLaneDriver(drivers, person)?.id ?? UNKNOWN_LANE;
}

const isOver = ({ status }: Pick<Tour, "status">) => status === TourStatus.CANCELLED || status === TourStatus.COMPLETED;

export function buildSchedulerLanes(
  drivers: readonly Driver[],
  orders: readonly Pick<Order, "assignment">[],
  labels: { scheduledUnassigned: string; unknownDriver: string },
  tours: readonly (TourDriver & Pick<Tour, "status">)[] = [],
  companyRules?: CompanyRules,
): SchedulerLane[] {
  const hasUnknown =
    orders.some((order) => laneOfOrder(order, drivers) === UNKNOWN_LANE) ||
    tours.some((tour) => !isOver(tour) && laneOfTour(tour, drivers) === UNKNOWN_LANE);
  return [
    { id: UNASSIGNED_LANE, label: labels.scheduledUnassigned, isUnassigned: true },
    ...drivers.map(({ id, name, status }) => ({
      id,
      label: name || id,
      status,
      blockedReason: companyRules?.driver(id),
    })),
    ...(hasUnknown ? [{ id: UNKNOWN_LANE, label: labels.unknownDriver, isUnknown: true } as const] : []),
  ];
}

/** A move can give an order to a driver, but not take it from one. */
export function laneAccepts(lane: SchedulerLane, order: Pick<Order, "assignment">): boolean {
  if (lane.isUnknown) return false;
  return lane.isUnassigned ? !hasOrderAssignee(order) : lane.blockedReason === undefined;
}
