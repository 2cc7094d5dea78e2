import { create, type DescMethodUnary, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, skipToken, useMutation, useQuery } from "@connectrpc/connect-query";
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { createServiceTransport, QUERY_STALE_TIMES, orderTransport as transport } from "#app/runtime";
import {
  type FacilityArrivalPass,
  FacilityService,
  type FacilityVisit,
  GetArrivalPassResponseSchema,
  type GetFacilityPunctualityRequestSchema,
  type ListFacilityVisitsRequestSchema,
} from "#sdk/gen/facilities/v1/facilities_pb";

const {
  createFacility,
  updateFacility,
  listFacilities,
  upsertCapacityPool,
  listDaySchedule,
  recommendOrderStopSlots,
  reviewOrderStopBooking,
  assignBookingResource,
  createArrivalAccessGrant,
  getArrivalPass,
  checkInArrival,
  checkOutArrival,
  archiveFacility,
  rescheduleOrderStopBooking,
  transitionBookingVisit,
  revokeArrivalAccessGrants,
  getFacilityPunctuality,
  listFacilityVisits,
} = FacilityService.method;

/** Drivers at the gate hold a link and no account. */
const gateTransport = createServiceTransport("order", { withAuth: false });

const SITES = { includeArchived: false };
const DAY_STALE_MS = 15_000;
const DAY_REFRESH_MS = 30_000;
const REPORT_STALE_MS = 60_000;
/** The screens say themselves what has failed. */
const TOLD_BY_SCREEN = { silent: true };
const VISITS_PAGE_SIZE = 500;
const SLOT_LIMIT = 24;

/** The loading sites of the organization. */
export const useFacilities = (enabled = true) =>
  useQuery(listFacilities, SITES, {
    transport,
    enabled,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    meta: TOLD_BY_SCREEN,
  });

type Missing = null | undefined;

/** Who is expected at a site in a time, and who is there. */
export function useFacilityDaySchedule(
  facilityId: string | Missing,
  rangeStart: Date | Missing,
  rangeEnd: Date | Missing,
) {
  const input =
    facilityId && rangeStart && rangeEnd
      ? { facilityId, rangeStart: timestampFromDate(rangeStart), rangeEnd: timestampFromDate(rangeEnd) }
      : skipToken;
  return useQuery(listDaySchedule, input, {
    transport,
    staleTime: DAY_STALE_MS,
    refetchInterval: DAY_REFRESH_MS,
    refetchOnWindowFocus: true,
  });
}

/** How punctual the trucks at a site are; `period` names the days. */
export const useFacilityPunctuality = (
  facilityId: string | Missing,
  period: Omit<MessageInitShape<typeof GetFacilityPunctualityRequestSchema>, "facilityId" | "$typeName"> = {},
) =>
  useQuery(getFacilityPunctuality, facilityId ? { ...period, facilityId } : skipToken, {
    transport,
    staleTime: REPORT_STALE_MS,
    refetchOnWindowFocus: true,
    meta: TOLD_BY_SCREEN,
  });

type VisitsRequest = Omit<MessageInitShape<typeof ListFacilityVisitsRequestSchema>, "$typeName">;

export const useFacilityVisits = (input: VisitsRequest | Missing, extra: VisitsRequest = {}) =>
  useQuery(listFacilityVisits, input ? { ...input, ...extra } : skipToken, {
    transport,
    staleTime: REPORT_STALE_MS,
    meta: TOLD_BY_SCREEN,
  });

type SlotSearch = {
  facilityId: string | Missing;
  capacityPoolId: string | Missing;
  rangeStart: Date | Missing;
  rangeEnd: Date | Missing;
  durationMinutes?: number | undefined;
  limit?: number;
  enabled?: boolean;
};

/** The free slots of a site in a time. */
export function useRecommendedStopSlots({
  facilityId,
  capacityPoolId,
  rangeStart,
  rangeEnd,
  durationMinutes,
  limit = SLOT_LIMIT,
  enabled = true,
}: SlotSearch) {
  const input =
    enabled && facilityId && capacityPoolId && rangeStart && rangeEnd
      ? {
          facilityId,
          capacityPoolId,
          rangeStart: timestampFromDate(rangeStart),
          rangeEnd: timestampFromDate(rangeEnd),
          durationMinutes: durationMinutes ?? 0,
          limit,
        }
      : skipToken;
  return useQuery(recommendOrderStopSlots, input, { transport, staleTime: DAY_STALE_MS, meta: TOLD_BY_SCREEN });
}

/** Where the cache keeps what the holder of an arrival link sees. */
export const facilityAccessQueryKey = (accessToken: string) =>
  createConnectQueryKey({
    schema: getArrivalPass,
    input: { accessToken },
    transport: gateTransport,
    cardinality: "finite",
  });

/** What the holder of an arrival link sees. It is read anew whenever the page opens. */
export const useFacilityAccess = (accessToken: string, enabled: boolean) =>
  useQuery(
    getArrivalPass,
    { accessToken },
    {
      transport: gateTransport,
      enabled,
      gcTime: 0,
      retry: false,
      refetchOnWindowFocus: false,
      meta: TOLD_BY_SCREEN,
    },
  );

const invalidateFacilities = (queryClient: QueryClient) =>
  queryClient.invalidateQueries({
    queryKey: createConnectQueryKey({ schema: listFacilities, input: SITES, transport, cardinality: "finite" }),
  });

/** A changed booking shows in the day plan, in the free slots and in the report at once. */
async function invalidateFacilityDay(queryClient: QueryClient, facilityId: string): Promise<void> {
  const keyOf = (schema: DescMethodUnary) =>
    createConnectQueryKey({ schema, input: { facilityId }, transport, cardinality: "finite" });
  const methods = [listDaySchedule, recommendOrderStopSlots, getFacilityPunctuality, listFacilityVisits];
  await Promise.all(methods.map((method) => queryClient.invalidateQueries({ queryKey: keyOf(method) })));
}

/** Sets up sites and their docks. */
export function useFacilitySetupMutations() {
  const queryClient = useQueryClient();
  const reload = () => invalidateFacilities(queryClient);
  const options = {
    transport,
    meta: TOLD_BY_SCREEN,
    onSuccess: reload,
    // Perhaps a colleague was quicker: whoever tries again begins with what he has saved.
    onError: () => void reload(),
  };
  return {
    createFacility: useMutation(createFacility, options),
    updateFacility: useMutation(updateFacility, options),
    upsertCapacityPool: useMutation(upsertCapacityPool, options),
    archiveFacility: useMutation(archiveFacility, options),
  };
}

/** What dispatchers do with the bookings of a site. A refusal says that the day is no longer what they see. */
export function useFacilityBookingActions(facilityId: string) {
  const queryClient = useQueryClient();
  const options = {
    transport,
    meta: TOLD_BY_SCREEN,
    onSettled: () => invalidateFacilityDay(queryClient, facilityId),
  };
  return {
    review: useMutation(reviewOrderStopBooking, options),
    assignResource: useMutation(assignBookingResource, options),
    reschedule: useMutation(rescheduleOrderStopBooking, options),
    transition: useMutation(transitionBookingVisit, options),
    createArrivalGrant: useMutation(createArrivalAccessGrant, options),
    revokeArrivalGrants: useMutation(revokeArrivalAccessGrants, options),
  };
}

/** What the holder of an arrival link does. The answer holds his new pass. */
export function useFacilityAccessActions(accessToken: string) {
  const queryClient = useQueryClient();
  const options = {
    transport: gateTransport,
    meta: TOLD_BY_SCREEN,
    onSuccess: ({ arrivalPass }: { arrivalPass?: FacilityArrivalPass }) =>
      queryClient.setQueryData(
        facilityAccessQueryKey(accessToken),
        create(GetArrivalPassResponseSchema, arrivalPass && { arrivalPass }),
      ),
    // Perhaps the people at the site have gone on with the visit themselves.
    onError: () => void queryClient.invalidateQueries({ queryKey: facilityAccessQueryKey(accessToken) }),
  };
  return { checkIn: useMutation(checkInArrival, options), checkOut: useMutation(checkOutArrival, options) };
}

type VisitsPage = { visits: FacilityVisit[]; nextPageToken: string };

/** Every visit that fits, for exports. */
export async function listAllFacilityVisits(
  input: VisitsRequest,
  readPage: (request: VisitsRequest) => Promise<VisitsPage> = createClient(
    FacilityService,
    transport,
  ).listFacilityVisits,
): Promise<FacilityVisit[]> {
  const visits: FacilityVisit[] = [];
  let pageToken = "";
  do {
    const page = await readPage({ ...input, pageSize: VISITS_PAGE_SIZE, pageToken });
    visits.push(...page.visits);
    pageToken = page.nextPageToken;
  } while (pageToken);
  return visits;
}
