import { type Tour, type TourStop, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";

const { PLANNED, ARRIVED, COMPLETED, SKIPPED, FAILED } = TourStopStatus;

export const inSequence = (stops: readonly TourStop[]): TourStop[] =>
  [...stops].sort((a, b) => a.sequence - b.sequence);

/** Stops of one group are served together and share a number. */
export const stopGroupKey = ({ groupId, stopId }: TourStop): string => groupId || stopId;

const outcomeKey = (orderId: string, waypointId = "") => `${orderId.trim()}|${waypointId.trim()}`;

/** By which a driver's screen remembers what he has reported of a stop. */
export const stopOutcomeKey = ({ orderId, waypoint }: Pick<TourStop, "orderId" | "waypoint">): string =>
  outcomeKey(orderId, waypoint?.waypointId);

export const isTourStopFinished = ({ status }: TourStop): boolean => status === COMPLETED || status === SKIPPED;

/** How many stops are done. Skipped ones are over, but not that. */
export const completedStopCount = ({ stops }: Pick<Tour, "stops">): number =>
  stops.filter(({ status }) => status === COMPLETED).length;

export const isMovableTourStop = ({ status, locked }: TourStop): boolean => status === PLANNED && !locked;

const isOpen = (status: TourStopStatus) => status === PLANNED || status === ARRIVED;

/** The position number of each stop. Skipped stops have none. */
export function tourStopNumbers({ stops }: Pick<Tour, "stops">): Map<string, number> {
  const numbers = new Map<string, number>();
  let number = 0;
  let lastGroup: string | undefined;
  for (const stop of inSequence(stops)) {
    if (stop.status === SKIPPED) continue;
    const group = stopGroupKey(stop);
    if (group !== lastGroup) number += 1;
    lastGroup = group;
    numbers.set(stop.stopId, number);
  }
  return numbers;
}

const highestOf = (numbers: ReadonlyMap<string, number>) => Math.max(0, ...numbers.values());

export const tourStopTotal = (tour: Pick<Tour, "stops">): number => highestOf(tourStopNumbers(tour));

export function tourStopPosition(
  tour: Pick<Tour, "stops">,
  stopId: string,
): { position: number; total: number } | undefined {
  const numbers = tourStopNumbers(tour);
  const position = numbers.get(stopId);
  return position === undefined ? undefined : { position, total: highestOf(numbers) };
}

export function nextTourStop({ nextStopId, stops }: Pick<Tour, "nextStopId" | "stops">): TourStop | undefined {
  const id = nextStopId.trim();
  return id ? stops.find(({ stopId }) => stopId === id) : undefined;
}

const NONE: ReadonlySet<string> = new Set();

/** What a driver has reported and the platform does not know yet, by `stopOutcomeKey`. */
export type PendingOutcomes = {
  pendingFailedStopKeys?: ReadonlySet<string>;
  pendingCompletedStopKeys?: ReadonlySet<string>;
};

/** The next stop once everything that the driver has reported has arrived. */
export function effectiveNextTourStop(
  tour: Tour,
  pendingFailedStopKeys: ReadonlySet<string> = NONE,
  pendingCompletedStopKeys: ReadonlySet<string> = NONE,
): TourStop | undefined {
  if (pendingFailedStopKeys.size === 0 && pendingCompletedStopKeys.size === 0) return nextTourStop(tour);
  const statuses = new Map(
    tour.stops.map((stop) => {
      const key = stopOutcomeKey(stop);
      if (pendingCompletedStopKeys.has(key)) return [key, COMPLETED];
      return [key, pendingFailedStopKeys.has(key) ? FAILED : stop.status];
    }),
  );
  const blocked = new Set<string>();
  for (let hasChanged = true; hasChanged; ) {
    hasChanged = false;
    for (const { orderId, beforeWaypointId, afterWaypointId } of tour.stopDependencies) {
      const before = outcomeKey(orderId, beforeWaypointId);
      const after = outcomeKey(orderId, afterWaypointId);
      const status = statuses.get(after);
      if (status === undefined || status === COMPLETED || status === SKIPPED || blocked.has(after)) continue;
      if (statuses.get(before) !== FAILED && !blocked.has(before)) continue;
      blocked.add(after);
      hasChanged = true;
    }
  }
  return inSequence(tour.stops).find((stop) => {
    const key = stopOutcomeKey(stop);
    return isOpen(statuses.get(key) ?? stop.status) && !blocked.has(key);
  });
}

/** Whether this stop may be worked now: it belongs to the next group, and nothing of its order comes before it there. */
export function isStopTurn(tour: Pick<Tour, "nextStopId" | "stops">, stopId: string): boolean {
  const next = nextTourStop(tour);
  if (!next) return false;
  const seenOrders = new Set<string>();
  for (const stop of inSequence(tour.stops)) {
    if (stopGroupKey(stop) !== stopGroupKey(next) || !isOpen(stop.status)) continue;
    if (stop.stopId === stopId) return !seenOrders.has(stop.orderId);
    seenOrders.add(stop.orderId);
  }
  return false;
}

export function stopTurnForOrder(tour: Pick<Tour, "nextStopId" | "stops">, orderId: string): TourStop | undefined {
  return inSequence(tour.stops).find((stop) => stop.orderId === orderId && isStopTurn(tour, stop.stopId));
}

/** Whether the driver is already busy with another stop of the same group. */
export function isStopGroupStarted({ stops }: Pick<Tour, "stops">, stop: TourStop): boolean {
  return stops.some(
    (other) =>
      other.stopId !== stop.stopId &&
      stopGroupKey(other) === stopGroupKey(stop) &&
      (other.status === ARRIVED || other.status === COMPLETED),
  );
}

/** What a list shows: what is done, the next stops, and the rest. */
export function splitTourStops({ stops }: Pick<Tour, "stops">, ahead = 1) {
  const ordered = inSequence(stops);
  const open = ordered.filter((stop) => !isTourStopFinished(stop));
  const shownCount = Math.max(0, ahead) + 1;
  return {
    finished: ordered.filter(isTourStopFinished),
    shown: open.slice(0, shownCount),
    later: open.slice(shownCount),
  };
}

/** Puts the stops that may move into the wanted order; all others keep their places. */
export function reorderMovableStops(stops: readonly TourStop[], orderedStopIds: readonly string[]): TourStop[] {
  const placeOf = ({ stopId }: TourStop) => {
    const place = orderedStopIds.indexOf(stopId);
    return place === -1 ? Number.MAX_SAFE_INTEGER : place;
  };
  const movable = stops.filter(isMovableTourStop).sort((a, b) => placeOf(a) - placeOf(b));
  let next = 0;
  return stops.map((stop) => (isMovableTourStop(stop) ? (movable[next++] ?? stop) : stop));
}

export function tourOrderIds({ stops }: Pick<Tour, "stops">): string[] {
  return [...new Set(inSequence(stops).map(({ orderId }) => orderId))].filter(Boolean);
}

export type OrderTourPosition = {
  first: number;
  last: number;
  total: number;
  /** The first of the order's stops that is still to come. */
  next?: number | undefined;
  nextOnTour: boolean;
};

/** At which stops of the tour an order is served. */
export function orderTourPosition(
  tour: Pick<Tour, "nextStopId" | "stops">,
  orderId: string,
): OrderTourPosition | undefined {
  const numbers = tourStopNumbers(tour);
  const own = inSequence(tour.stops).filter((stop) => stop.orderId === orderId && numbers.has(stop.stopId));
  const [first, last] = [own[0], own.at(-1)];
  if (!first || !last) return undefined;
  const next = own.find((stop) => !isTourStopFinished(stop));
  return {
    first: numbers.get(first.stopId) ?? 0,
    last: numbers.get(last.stopId) ?? 0,
    total: highestOf(numbers),
    next: next && numbers.get(next.stopId),
    nextOnTour: next !== undefined && next.stopId === nextTourStop(tour)?.stopId,
  };
}
