import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { type CallOptions, createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery as useRpcQuery } from "@connectrpc/connect-query";
import { keepPreviousData, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import {
  DISPLAY_TIME_ZONE,
  formatZonedDateKey,
  pagesByToken,
  QUERY_STALE_TIMES,
  toProtoDate,
  orderTransport as transport,
  wholeList,
} from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import {
  type GetTourResponse,
  type ListToursRequestSchema,
  type ListToursResponse,
  ListToursResponseSchema,
  TourService,
  TourStatus,
} from "#sdk/gen/orders/v1/tour_pb";
import { followTours } from "./follow-tours";

const tours = createClient(TourService, transport);
const meta = { silent: true };
const PAGE_SIZE = 200;

export type ToursFilter = {
  organizationId: string | null | undefined;
  /** Days such as "2026-03-31". */
  from: string;
  to: string;
  assignedMemberId?: string;
  assignedFleetVehicleId?: string;
};

type ListRequest = MessageInitShape<typeof ListToursRequestSchema>;

export const listToursRequest = (filter: ToursFilter) => ({
  fromDate: toProtoDate(filter.from),
  toDate: toProtoDate(filter.to),
  assignedMemberId: filter.assignedMemberId ?? "",
  assignedFleetVehicleId: filter.assignedFleetVehicleId ?? "",
  status: TourStatus.UNSPECIFIED,
  pageToken: "",
  pageSize: PAGE_SIZE,
});

/** All pages as one answer. */
export const listAllTours = (
  request: ListRequest,
  options: CallOptions,
  listPage: (request: ListRequest, options: CallOptions) => Promise<ListToursResponse> = tours.listTours,
): Promise<ListToursResponse> =>
  wholeList(
    "tours",
    pagesByToken((pageToken) => listPage({ ...request, pageToken }, options)),
  );

/** A fleet's tours of some days. They move as their drivers do. */
export function useTours(filter: ToursFilter | undefined, options: { keepPreviousData?: boolean } = {}) {
  const organizationId = filter?.organizationId?.trim() ?? "";
  useLiveTours(organizationId);
  const request = filter && listToursRequest(filter);
  return useQuery({
    queryKey: createConnectQueryKey({
      schema: TourService.method.listTours,
      transport,
      cardinality: "finite",
      input: request,
    }),
    queryFn: ({ signal }) => (request ? listAllTours(request, { signal }) : create(ListToursResponseSchema)),
    enabled: organizationId !== "",
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    refetchOnWindowFocus: "always",
    refetchOnReconnect: "always",
    placeholderData: options.keepPreviousData ? keepPreviousData : undefined,
    meta,
  });
}

/** Keeps everything that shows tours up to date while a screen is open. */
export function useLiveTours(organizationId: string): void {
  const queryClient = useQueryClient();
  useEffect(() => followTours(queryClient, organizationId), [queryClient, organizationId]);
}

const selectTour = ({ tour }: GetTourResponse) => tour;
const singleTour = { transport, staleTime: QUERY_STALE_TIMES.DYNAMIC, meta };

export function useTour(id: string | null | undefined) {
  return useRpcQuery(
    TourService.method.getTour,
    { id: id ?? "" },
    { ...singleTour, enabled: Boolean(id), select: selectTour },
  );
}

/**
 * The tour of an order in a list. Those of a day are read together: its rows would ask for one after the other, with all their
 * orders, and again whenever any tour changes.
 */
export function useListedTour(
  { tourId, scheduledTime }: Pick<Order, "tourId" | "scheduledTime">,
  organizationId: string,
) {
  const day = scheduledTime && formatZonedDateKey(new Date(scheduledTime), DISPLAY_TIME_ZONE);
  const ofDay = useTours(day ? { organizationId, from: day, to: day } : undefined);
  const listed = ofDay.data?.tours.find(({ id }) => id === tourId);
  // One that has begun on another day.
  const single = useTour(listed || ofDay.isLoading ? undefined : tourId);
  return listed ?? single.data;
}

/** A tour with its orders. */
export function useTourResponse(id: string | null | undefined) {
  return useRpcQuery(TourService.method.getTour, { id: id ?? "" }, { ...singleTour, enabled: Boolean(id) });
}
