import { type Timestamp, timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import type { Order, OrderRouteProgress, OrderWaypoint } from "#sdk/gen/orders/v1/order_pb";
import { plannedTime } from "./planned-time";

const secondsBetween = (from: Date, to: Date) => Math.round((to.getTime() - from.getTime()) / 1000);

/** How long the driver helps with loading, as it was booked. */
export const bookedLoadingMinutes = ({ extras }: Order): number =>
  extras.reduce((sum, extra) => sum + extra.loadingMinutesPerUnit * extra.quantity, 0);

/** From when on a driver's waiting at a stop counts. Who comes early waits at his own expense. */
export function waitingSince(order: Order, waypoint: OrderWaypoint | undefined, arrivedAt: Timestamp): Date {
  const opensAt = plannedTime(order, waypoint).start;
  return new Date(Math.max(opensAt?.getTime() ?? 0, timestampMs(arrivedAt)));
}

/** The waiting and loading time of the stop where the driver is. */
export function loadingTimeOf(order: Order, progress: OrderRouteProgress | undefined, now: Date) {
  const bookedMinutes = bookedLoadingMinutes(order);
  const { arrivedAt, freeMinutes = 0, waypoint } = progress?.currentWaitingWindow ?? {};
  if (!arrivedAt) return { bookedMinutes };
  const startsAt = waitingSince(order, waypoint, arrivedAt);
  const waited = Math.max(0, secondsBetween(startsAt, now));
  const loaded = Math.max(0, waited - freeMinutes * 60);
  return {
    bookedMinutes,
    elapsedSeconds: BigInt(Math.min(loaded, bookedMinutes * 60)),
    activeSince: loaded > 0 ? timestampFromDate(startsAt) : undefined,
    stopClock: {
      startsInSeconds: BigInt(Math.max(0, secondsBetween(now, startsAt))),
      startsAt: timestampFromDate(startsAt),
      includedRemainingSeconds: BigInt((freeMinutes + bookedMinutes) * 60 - waited),
      freeMinutes,
      waitingElapsedSeconds: BigInt(Math.min(waited, freeMinutes * 60)),
      paidWaiting: (order.pricingSnapshot?.waitingTerms?.blockPriceCents ?? 0n) > 0n,
    },
  };
}
