import type { DescMethodUnary } from "@bufbuild/protobuf";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import type { QueryClient } from "@tanstack/react-query";
import { invalidateOrderLists, invalidateOrderQueries } from "#app/orders";
import { reloadQueries, orderTransport as transport } from "#app/runtime";
import { type Tour, TourService } from "#sdk/gen/orders/v1/tour_pb";
import { tourOrderIds } from "../rules/tour-stops";

const keyOf = (schema: DescMethodUnary) => createConnectQueryKey({ schema, transport, cardinality: undefined });
const TOUR_KEYS = [keyOf(TourService.method.listTours), keyOf(TourService.method.getTour)];

/** Reads every list of tours and every single tour anew. */
export async function invalidateTourQueries(queryClient: QueryClient): Promise<void> {
  await Promise.all(TOUR_KEYS.map((queryKey) => reloadQueries(queryClient, { queryKey })));
}

/** The orders on a tour, as far as a screen has read it. */
export function knownOrderIdsOfTour(queryClient: QueryClient, tourId: string): string[] {
  const answers = TOUR_KEYS.flatMap((queryKey) =>
    queryClient.getQueriesData<{ tours?: Tour[]; tour?: Tour }>({ queryKey }),
  );
  const tour = answers
    .flatMap(([, data]) => [...(data?.tours ?? []), ...(data?.tour ? [data.tour] : [])])
    .find(({ id }) => id === tourId);
  return tour ? tourOrderIds(tour) : [];
}

/** After a change of a tour: its orders have changed with it. */
export async function refreshTourPlanning(queryClient: QueryClient): Promise<void> {
  await Promise.all([
    invalidateTourQueries(queryClient),
    invalidateOrderQueries(queryClient),
    invalidateOrderLists(queryClient),
  ]);
}
