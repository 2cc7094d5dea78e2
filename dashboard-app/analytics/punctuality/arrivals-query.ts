/*
 * Reads waypoint arrivals from the order service in two ways: query hooks serve a screen, one page
 * or one summary at a time, and an async function walks through the pages to build one complete
 * list. Both listings send the same kind of filter and differ in page size and in who keeps the
 * token.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { keepPreviousData } from "@tanstack/react-query";
import { pagesByToken, QUERY_STALE_TIMES, orderTransport as transport, wholeList } from "#app/runtime";
import {
  type ListWaypointArrivalsRequestSchema,
  OrderService,
  type WaypointArrivalRecord,
} from "#sdk/gen/orders/v1/order_pb";
import type { AnalyticsRange } from "../rules/analytics-range";

const TABLE_PAGE_SIZE = 25;
const EXPORT_PAGE_SIZE = 500;
const options = { transport, staleTime: QUERY_STALE_TIMES.DYNAMIC, meta: { silent: true } };

/** Which arrivals of a period are listed. */
export type ArrivalFilter = Omit<
  Exclude<MessageInitShape<typeof ListWaypointArrivalsRequestSchema>, { $typeName: string }>,
  "$typeName" | "pageSize" | "pageToken"
>;

export const usePunctualitySummary = (range: AnalyticsRange) =>
  useQuery(OrderService.method.getWaypointPunctualitySummary, range, options);

/**
 * While another page or filter loads, `data` still holds the rows of the previous request, so a
 * table does not go blank in between.
 */
export const useWaypointArrivals = (filter: ArrivalFilter, pageToken: string) =>
  useQuery(
    OrderService.method.listWaypointArrivals,
    { ...filter, pageSize: TABLE_PAGE_SIZE, pageToken },
    { ...options, placeholderData: keepPreviousData },
  );

/** Every arrival that fits, for exports. */
export async function listAllWaypointArrivals(
  filter: ArrivalFilter,
  readPage: (
    request: ArrivalFilter & { pageSize: number; pageToken: string },
  ) => Promise<{ arrivals: WaypointArrivalRecord[]; nextPageToken: string }> = createClient(
    OrderService,
    transport,
  ).listWaypointArrivals,
): Promise<WaypointArrivalRecord[]> {
  // Filter and page size stay fixed while the token moves on: at 500 a page, 1,234 arrivals take
  // three requests.
  const pages = pagesByToken((pageToken) => readPage({ ...filter, pageSize: EXPORT_PAGE_SIZE, pageToken }));
  return (await wholeList("arrivals", pages)).arrivals;
}
