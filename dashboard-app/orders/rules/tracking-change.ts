import type { LiveOrder } from "./order-live-event";

type Snapshot = Pick<
  LiveOrder,
  "status" | "trackingStage" | "payment" | "driverLocation" | "etaMinutes" | "distanceMeters" | "routePolyline"
>;

/** Whether only the driver has moved. Anything else is a reason to read the order anew. */
export function isTrackingOnlyChange(previous: Snapshot | undefined, next: Snapshot | undefined): boolean {
  if (!next) return false;
  const [from, to] = [previous?.driverLocation, next.driverLocation];
  const hasMoved = from?.latitude !== to?.latitude || from?.longitude !== to?.longitude;
  const isSame = (key: keyof Snapshot) => previous?.[key] === next[key];
  const isTracked = hasMoved || !isSame("etaMinutes") || !isSame("distanceMeters") || !isSame("routePolyline");
  const isSamePayment = previous?.payment.status === next.payment.status;
  return isTracked && isSame("status") && isSame("trackingStage") && isSamePayment;
}

type Revised = Snapshot & Pick<LiveOrder, "revision">;

/** Whether the order itself has changed. A new route shows in its revision, and else only in what the driver has ahead. */
export const hasOrderChanged = (previous: Revised, latest: Revised): boolean =>
  previous.revision !== latest.revision || !isTrackingOnlyChange(previous, latest);

export type DisplayedEta = { minutes: number | null; targetKey: string | undefined };

const NOTICEABLE_MINUTES = 2;

/** The arrival time that is shown: steady while the estimate only trembles, new with every new stop. */
export function nextDisplayedEta(
  shown: DisplayedEta,
  etaMinutes: number | null | undefined,
  targetKey?: string,
): DisplayedEta {
  const minutes = etaMinutes === null || etaMinutes === undefined ? null : Math.max(1, Math.ceil(etaMinutes));
  const isSteady =
    shown.targetKey === targetKey &&
    shown.minutes !== null &&
    minutes !== null &&
    Math.abs(shown.minutes - minutes) < NOTICEABLE_MINUTES;
  return isSteady ? shown : { minutes, targetKey };
}
