/*
 * Asks the order service who has driven between two places, and answers with a plain array that is
 * empty until data has arrived. The request waits until both ends have usable coordinates and the
 * caller enables it.
 */
import { useQuery } from "@connectrpc/connect-query";
import { orderTransport as transport } from "#app/runtime";
import { type LaneSubcontractor, OrderService } from "#sdk/gen/orders/v1/order_pb";

type Place = { latitude: number; longitude: number };
export type Lane = { pickup?: Place | undefined; dropoff?: Place | undefined; excludeOrderId?: string };

/**
 * One shared array, so that callers get the same reference on each render while there is no data.
 */
const NOBODY: LaneSubcontractor[] = [];
const STALE_MS = 60_000;

/** Addresses that were not found lie at 0, 0. */
const isKnown = (place: Place | undefined): place is Place =>
  place !== undefined && (place.latitude !== 0 || place.longitude !== 0);

/**
 * One coordinate may be 0: latitude 0 with longitude 9 still counts as known.
 */
export const hasLaneCoordinates = ({ pickup, dropoff }: Lane): boolean => isKnown(pickup) && isKnown(dropoff);

/**
 * Copies just the two numbers, so further fields on a caller's place do not get into the request.
 */
const pointOf = (place: Place | undefined) => place && { latitude: place.latitude, longitude: place.longitude };

/** Who has driven the same way for this fleet before. */
export function useLaneSubcontractors(lane: Lane, enabled = true): LaneSubcontractor[] {
  const { data } = useQuery(
    OrderService.method.listLaneSubcontractors,
    { pickup: pointOf(lane.pickup), dropoff: pointOf(lane.dropoff), excludeOrderId: lane.excludeOrderId ?? "" },
    { transport, enabled: enabled && hasLaneCoordinates(lane), staleTime: STALE_MS, meta: { silent: true } },
  );
  return data?.subcontractors ?? NOBODY;
}
