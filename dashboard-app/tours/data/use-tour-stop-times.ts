/*
 * Asks for the stop times of a tour order by order, one query per order id, and folds the answers
 * into one map that a screen can look up by order and waypoint. The order ids come from the tour
 * and fix the sequence of the queries; the combining step relies on that same sequence to tell
 * which answer belongs to which order. Orders without data yet add nothing, so the map fills up as
 * answers arrive.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQueries } from "@tanstack/react-query";
import { orderQueryKeys } from "#app/orders";
import { QUERY_STALE_TIMES, orderTransport as transport } from "#app/runtime";
import { type ListOrderStopTimesResponse, OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import type { TourStopTimes } from "../rules/tour-route-rows";
import { tourOrderIds } from "../rules/tour-stops";

const orders = createClient(OrderService, transport);
const schema = OrderService.method.listOrderStopTimes;

export const tourStopKey = (orderId: string, waypointId: string): string => `${orderId}|${waypointId}`;

const toDate = (timestamp: Timestamp | undefined) => timestamp && timestampDate(timestamp);

/** When the driver came to each stop and left it. Each change of the tour reads the times anew. */
export function useTourStopTimes(tour: Tour | undefined, enabled: boolean): TourStopTimes {
  // An empty list starts no query, and the result is then an empty map.
  const orderIds = enabled && tour ? tourOrderIds(tour) : [];
  const { id: tourId = "", etag = "" } = tour ?? {};
  return useQueries({
    queries: orderIds.map((orderId) => {
      const key = createConnectQueryKey({ schema, transport, cardinality: "finite", input: { orderId } });
      return {
        queryKey: orderQueryKeys.tourStopTimes(key, { tourId, etag }),
        queryFn: ({ signal }: { signal: AbortSignal }) => orders.listOrderStopTimes({ orderId }, { signal }),
        staleTime: QUERY_STALE_TIMES.DYNAMIC,
        meta: { silent: true },
      };
    }),
    combine: (answers) => combineStopTimes(orderIds, answers),
  });
}

function combineStopTimes(
  orderIds: readonly string[],
  answers: readonly { data: ListOrderStopTimesResponse | undefined }[],
): TourStopTimes {
  // Answers stand in the order of the queries, so `answers[1]` belongs to `orderIds[1]`. Stops
  // without a waypoint id are left out, as they could not be looked up.
  return new Map(
    answers.flatMap(({ data }, index) =>
      (data?.stops ?? []).flatMap(({ waypoint, arrivedAt, completedAt }) =>
        waypoint?.waypointId
          ? [
              [
                tourStopKey(orderIds[index] ?? "", waypoint.waypointId),
                { arrivedAt: toDate(arrivedAt), completedAt: toDate(completedAt) },
              ] as const,
            ]
          : [],
      ),
    ),
  );
}
