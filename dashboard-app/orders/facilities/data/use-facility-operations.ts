/*
 * Reads and changes facilities, bookings and visits over Connect, with React Query as the cache.
 * Dispatchers go through the order transport, holders of an arrival link through one without
 * sign-in that passes an access token in each request. Changes run through useChange with two
 * parts: one makes the call, the other says how to proceed when no answer came, mostly by reading
 * the current state. Archiving and booking changes then invalidate the cached queries they touch,
 * while a new arrival pass is written straight into the cache.
 */
import { create, type DescMethodUnary, type MessageInitShape } from "@bufbuild/protobuf";
import { type Timestamp, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { createConnectQueryKey, skipToken, useQuery } from "@connectrpc/connect-query";
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { scheduleOrderMutationSync } from "#app/orders";
import {
  createServiceTransport,
  pagesByToken,
  QUERY_STALE_TIMES,
  orderTransport as transport,
  wholeList,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type CreateFacilityRequestSchema,
  type Facility,
  type FacilityArrivalPass,
  type FacilityBooking,
  FacilityBookingDecision,
  FacilityBookingStatus,
  FacilityService,
  type FacilityVisit,
  FacilityVisitAction,
  GetArrivalPassResponseSchema,
  type GetFacilityPunctualityRequestSchema,
  type ListFacilityVisitsRequestSchema,
} from "#sdk/gen/facilities/v1/facilities_pb";

const {
  listFacilities,
  listDaySchedule,
  recommendOrderStopSlots,
  getArrivalPass,
  getFacilityPunctuality,
  listFacilityVisits,
} = FacilityService.method;

/** Drivers at the gate hold a link and no account. */
const gateTransport = createServiceTransport("order", { withAuth: false });
const gate = createClient(FacilityService, gateTransport);
export const facilityClient = createClient(FacilityService, transport);

/**
 * Shared by the list query, its invalidation and listSites, so that the cache key matches and all
 * of them ask for the same sites. Archived ones are left out, which useArchiveFacility relies on.
 */
const SITES = { includeArchived: false };
/**
 * Within these 15 seconds a newly mounted day plan or slot list takes the cached data. A plan on
 * screen is polled every 30 seconds whatever its age.
 */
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
  // skipToken keeps the query from running until the site and both ends of the range are known.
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

/**
 * extra is spread last and wins over a field of the same name in input. Without input nothing is
 * asked, whatever extra holds.
 */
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
  // A duration that is not given goes out as 0, the protobuf default for a number.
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

export const invalidateFacilities = (queryClient: QueryClient) =>
  queryClient.invalidateQueries({
    queryKey: createConnectQueryKey({ schema: listFacilities, input: SITES, transport, cardinality: "finite" }),
  });

/** A changed booking shows in the day plan, in the free slots and in the report at once. */
async function invalidateFacilityDay(queryClient: QueryClient, facilityId: string): Promise<void> {
  // Names the site alone. React Query matches keys in part, so one key covers every range, pool
  // and duration cached for that site.
  const keyOf = (schema: DescMethodUnary) =>
    createConnectQueryKey({ schema, input: { facilityId }, transport, cardinality: "finite" });
  const methods = [listDaySchedule, recommendOrderStopSlots, getFacilityPunctuality, listFacilityVisits];
  await Promise.all(methods.map((method) => queryClient.invalidateQueries({ queryKey: keyOf(method) })));
}

/**
 * Asks the platform directly and not the cache, so that a check after a lost answer does not see
 * old data.
 */
const listSites = async () => (await facilityClient.listFacilities(SITES)).facilities;

/** A site as the platform has it now. */
export async function readFacility(id: string): Promise<Facility> {
  // Searches the list without archived sites, so an archived one ends in NotFound as well.
  const facility = (await listSites()).find((site) => site.id === id);
  if (!facility) throw new ConnectError("The site is gone", Code.NotFound);
  return facility;
}

type NewFacility = Omit<MessageInitShape<typeof CreateFacilityRequestSchema>, "$typeName" | "idempotencyKey">;

/**
 * The id of a new site is known only from the answer. When that is lost, the site is recognised by
 * its place, which request and site have in common.
 */
export const useCreateFacility = () =>
  useChange({
    send: async (request: NewFacility, idempotencyKey) =>
      (await facilityClient.createFacility({ ...request, idempotencyKey })).facility,
    ifUnanswered: { newIn: listSites, isIt: (site, { placeId }) => site?.placeId === placeId },
  });

/** Takes a site out of use. */
export function useArchiveFacility() {
  const queryClient = useQueryClient();
  return useChange({
    send: async ({ id, version }: Pick<Facility, "id" | "version">) => {
      await facilityClient.archiveFacility({ facilityId: id, expectedVersion: version });
    },
    // True when the site is missing from the list, which counts as archived. While it is still
    // listed the result is undefined, never false.
    ifUnanswered: async ({ id }) => (await listSites()).every((site) => site.id !== id) || undefined,
    // After a refusal too: whoever tries again begins with what a colleague has saved.
    onSettled: () => invalidateFacilities(queryClient),
  });
}

type BookingRequest = { facilityId: string; bookingId: string; expectedVersion: bigint };
type BookingAnswer = { booking?: FacilityBooking | undefined };

/** One way to change a booking: the call for it, and how a booking looks for which that was done. */
function useBookingChange<Wanted extends object>(
  send: (request: BookingRequest & Wanted) => Promise<BookingAnswer>,
  isDone: (booking: FacilityBooking, wanted: Wanted) => boolean,
  { movesList = false } = {},
) {
  const queryClient = useQueryClient();
  return useChange({
    send: ({ booking, ...wanted }: Wanted & { booking: FacilityBooking }) => {
      const { facilityId, id: bookingId, version: expectedVersion } = booking;
      // The ids and the version are spread last, so no field of wanted can replace them.
      return send({ ...(wanted as unknown as Wanted), facilityId, bookingId, expectedVersion });
    },
    ifUnanswered: async (wanted): Promise<BookingAnswer | undefined> => {
      const { facilityId, id, scheduledStart } = wanted.booking;
      // A booking that was to be rescheduled may stand at its old start or already at the new one,
      // so both are tried. Changes without a start of their own look in one place only.
      const starts = [scheduledStart, "start" in wanted ? (wanted.start as Timestamp) : undefined];
      for (const rangeStart of starts) {
        if (!rangeStart) continue;
        // One second is enough to ask for what stands at that start: second 1000 gives a range
        // from 1000 to 1001.
        const rangeEnd = { ...rangeStart, seconds: rangeStart.seconds + 1n };
        const { bookings } = await facilityClient.listDaySchedule({ facilityId, rangeStart, rangeEnd });
        const booking = bookings.find((now) => now.id === id);
        // The first sighting decides. A booking found without the wanted state counts as not
        // changed, and the second start is not tried any more.
        if (booking) return isDone(booking, wanted) ? { booking } : undefined;
      }
      return undefined;
    },
    movesList: movesList ? ({ booking }) => booking.id : undefined,
    // A refusal says that the day is no longer what they see. The order tells when its truck is expected.
    onSettled: (_answer, _error, { booking }) => {
      scheduleOrderMutationSync({ queryClient, orderId: booking.orderId });
      return invalidateFacilityDay(queryClient, booking.facilityId);
    },
  });
}

/**
 * The status a booking must show for a decision to count as done. A decision that is not listed
 * gives undefined, which no status equals, so it is never taken as done.
 */
const DECIDED = new Map([
  [FacilityBookingDecision.CONFIRM, FacilityBookingStatus.CONFIRMED],
  [FacilityBookingDecision.REJECT, FacilityBookingStatus.REJECTED],
  [FacilityBookingDecision.CANCEL, FacilityBookingStatus.CANCELLED],
]);
/**
 * The same test for the steps of a visit: after a COMPLETE without an answer, a booking that reads
 * COMPLETED is accepted as changed, one still IN_SERVICE is not.
 */
const VISITED = new Map([
  [FacilityVisitAction.START_SERVICE, FacilityBookingStatus.IN_SERVICE],
  [FacilityVisitAction.COMPLETE, FacilityBookingStatus.COMPLETED],
  [FacilityVisitAction.NO_SHOW, FacilityBookingStatus.NO_SHOW],
]);

type ArrivalGrant = {
  facilityId: string;
  bookingId: string;
  expiresAt: Timestamp;
  /** Another one asks for another link, though all the rest is the same. */
  round: number;
};

/** What dispatchers do with the bookings of a site. */
export function useFacilityBookingActions(facilityId: string) {
  const queryClient = useQueryClient();
  // Each entry runs hooks, so their number and order must be the same on every render. None of
  // them may become conditional.
  return {
    review: useBookingChange<{ decision: FacilityBookingDecision }>(
      (request) => facilityClient.reviewOrderStopBooking(request),
      ({ status }, { decision }) => status === DECIDED.get(decision),
      { movesList: true },
    ),
    assignResource: useBookingChange<{ resourceId: string }>(
      (request) => facilityClient.assignBookingResource(request),
      (booking, { resourceId }) => booking.resourceId === resourceId,
    ),
    reschedule: useBookingChange<{ start: Timestamp; end: Timestamp }>(
      (request) => facilityClient.rescheduleOrderStopBooking(request),
      ({ scheduledStart, scheduledEnd }, { start, end }) =>
        scheduledStart?.seconds === start.seconds && scheduledEnd?.seconds === end.seconds,
    ),
    transition: useBookingChange<{ action: FacilityVisitAction }>(
      (request) => facilityClient.transitionBookingVisit(request),
      ({ status }, { action }) => status === VISITED.get(action),
      { movesList: true },
    ),
    revokeArrivalGrants: useBookingChange(
      ({ facilityId: site, bookingId }) => facilityClient.revokeArrivalAccessGrants({ facilityId: site, bookingId }),
      ({ arrivalGrantExpiresAt }) => arrivalGrantExpiresAt === undefined,
    ),
    createArrivalGrant: useChange({
      // The round is taken off here and does not reach the platform; the idempotency key goes
      // along with the rest.
      send: ({ round: _, ...request }: ArrivalGrant, idempotencyKey) =>
        facilityClient.createArrivalAccessGrant({ ...request, idempotencyKey }),
      // Only its answer has the link.
      ifUnanswered: "again",
      onSettled: () => invalidateFacilityDay(queryClient, facilityId),
    }),
  };
}

/** What the holder of an arrival link does. The answer holds his new pass. */
export function useFacilityAccessActions(accessToken: string) {
  const queryClient = useQueryClient();
  // Reads the pass again after a lost answer and hands it back only when the step shows in it.
  // Otherwise the result is undefined.
  const passIf = async (isDone: (pass: FacilityArrivalPass) => boolean) => {
    const answer = await gate.getArrivalPass({ accessToken });
    return answer.arrivalPass && isDone(answer.arrivalPass) ? answer : undefined;
  };
  const options = {
    // Writes the new pass under the key that useFacilityAccess reads, so the page shows it without
    // another request. An answer without a pass becomes an empty response, because React Query
    // ignores undefined as new data.
    onSuccess: ({ arrivalPass }: { arrivalPass?: FacilityArrivalPass | undefined }) =>
      void queryClient.setQueryData(
        facilityAccessQueryKey(accessToken),
        create(GetArrivalPassResponseSchema, arrivalPass && { arrivalPass }),
      ),
    // Perhaps the people at the site have gone on with the visit themselves.
    onError: () => void queryClient.invalidateQueries({ queryKey: facilityAccessQueryKey(accessToken) }),
  };
  return {
    checkIn: useChange({
      ...options,
      send: (licensePlate: string): Promise<{ arrivalPass?: FacilityArrivalPass | undefined }> =>
        gate.checkInArrival({ accessToken, licensePlate }),
      // The time of the check-in alone decides; the licence plate is not compared.
      ifUnanswered: () => passIf(({ checkedInAt }) => checkedInAt !== undefined),
    }),
    checkOut: useChange({
      ...options,
      send: (): Promise<{ arrivalPass?: FacilityArrivalPass | undefined }> => gate.checkOutArrival({ accessToken }),
      ifUnanswered: () => passIf(({ completedAt }) => completedAt !== undefined),
    }),
  };
}

type VisitsPage = { visits: FacilityVisit[]; nextPageToken: string };

/** Every visit that fits, for exports. */
export async function listAllFacilityVisits(
  input: VisitsRequest,
  readPage: (request: VisitsRequest) => Promise<VisitsPage> = facilityClient.listFacilityVisits,
): Promise<FacilityVisit[]> {
  // Page size and token come after input and replace any that it brought. At 500 a page, 1,200
  // visits take at least three requests.
  const pages = pagesByToken((pageToken) => readPage({ ...input, pageSize: VISITS_PAGE_SIZE, pageToken }));
  return (await wholeList("visits", pages)).visits;
}
