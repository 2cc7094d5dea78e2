import { Code, ConnectError } from "@connectrpc/connect";
import { errorReasons } from "#app/runtime";
import { ORDERS_ERROR_DOMAIN, type RefusalReason } from "#sdk/errors";

/** Why a tour could not be planned or changed; each has a text under `fleetScheduler.tourPlanner.messages`. */
export type TourSchedulerErrorKind =
  | "invalid"
  | "vehicleBooked"
  | "driverBooked"
  | "orderStarted"
  | "goodsOnBoard"
  | "stale"
  | "conflict"
  | "notMutable"
  | "notFound"
  | "unauthorized"
  | "unavailable"
  | "generic";

export type TourPlannerErrorKind = TourSchedulerErrorKind | "selectionChanged";

const kindsByReason = new Map<string, TourSchedulerErrorKind>([
  ["TOUR_TIMING_INVALID", "invalid"],
  ["TOUR_VEHICLE_UNAVAILABLE", "vehicleBooked"],
  ["TOUR_DRIVER_UNAVAILABLE", "driverBooked"],
  ["TOUR_ORDER_STARTED", "orderStarted"],
  ["TOUR_GOODS_ON_BOARD", "goodsOnBoard"],
] satisfies [RefusalReason, TourSchedulerErrorKind][]);

const kindsByCode = new Map<Code, TourSchedulerErrorKind>([
  [Code.Aborted, "stale"],
  [Code.AlreadyExists, "conflict"],
  [Code.FailedPrecondition, "notMutable"],
  [Code.InvalidArgument, "invalid"],
  [Code.OutOfRange, "invalid"],
  [Code.NotFound, "notFound"],
  [Code.PermissionDenied, "unauthorized"],
  [Code.Unauthenticated, "unauthorized"],
  [Code.Canceled, "unavailable"],
  [Code.DeadlineExceeded, "unavailable"],
  [Code.Unavailable, "unavailable"],
]);

export function classifyTourSchedulerError(failure: unknown): TourSchedulerErrorKind {
  const error = ConnectError.from(failure);
  const info = errorReasons(error).find(({ domain }) => domain === ORDERS_ERROR_DOMAIN);
  return kindsByReason.get(info?.reason ?? "") ?? kindsByCode.get(error.code) ?? "generic";
}

/** The orders picked for a tour no longer fit it, or it has changed meanwhile. */
export class TourAddStateChangedError extends Error {
  override readonly name = "TourAddStateChangedError";

  constructor(readonly originalError: unknown) {
    super("Tour add-stop candidates or Tour state changed");
  }
}

export function classifyTourPlannerError(failure: unknown): TourPlannerErrorKind {
  return failure instanceof TourAddStateChangedError ? "selectionChanged" : classifyTourSchedulerError(failure);
}

/** Shows the current state before it says that the picked orders no longer fit. */
export async function rethrowTourAddStateChanged(failure: unknown, refresh: () => Promise<unknown>): Promise<never> {
  if (ConnectError.from(failure).code !== Code.FailedPrecondition) throw failure;
  // What counts is the refusal; the screens read themselves anew later.
  await refresh().catch(() => {});
  throw new TourAddStateChangedError(failure);
}
