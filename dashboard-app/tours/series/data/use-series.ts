import type { DescMethodUnary, MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { keepPreviousData, type QueryClient, useQueryClient } from "@tanstack/react-query";
import { QUERY_STALE_TIMES, reloadQueries, toProtoDate, orderTransport as transport } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { isVersionConflict } from "#app/runtime/records";
import { refreshTourPlanning } from "#app/tours";
import type { RecurrenceRule } from "#sdk/gen/orders/v1/recurrence_pb";
import {
  type CreateSeriesRequestSchema,
  type Series,
  type SeriesEvent,
  SeriesEventType,
  SeriesOccurrenceAction,
  SeriesService,
  SeriesStatus,
  type UpdateSeriesRequestSchema,
} from "#sdk/gen/orders/v1/series_pb";

const { method } = SeriesService;
const client = createClient(SeriesService, transport);
type Day = ReturnType<typeof toProtoDate>;
const meta = { silent: true };
const dynamic = { transport, meta, staleTime: QUERY_STALE_TIMES.DYNAMIC };
const PREVIEW_COUNT = 10;

export function useSeriesList(enabled: boolean, includeEnded = false) {
  return useQuery(method.listSeries, { includeEnded }, { ...dynamic, enabled, placeholderData: keepPreviousData });
}

export function useSeriesDetail(id: string | null | undefined) {
  return useQuery(method.getSeries, { id: id ?? "" }, { ...dynamic, enabled: Boolean(id) });
}

/** What becomes of a series on each day of a range. Read whenever somebody looks: each change of an order can change its day. */
export function useSeriesOccurrences(id: string | undefined, from: string | undefined, to: string | undefined) {
  const request = { id: id ?? "", fromDate: toProtoDate(from ?? ""), toDate: toProtoDate(to ?? "") };
  const enabled = Boolean(id && from && to);
  return useQuery(method.listSeriesDays, request, { ...dynamic, enabled, refetchOnMount: "always" });
}

/** The next days of a rule that somebody is still setting up. */
export function useSeriesPreview(rule: RecurrenceRule | undefined, timeZone: string, from = "") {
  const fromDate = from ? toProtoDate(from) : rule?.startsOn;
  return useQuery(
    method.previewSeriesDates,
    { rule, timeZone, count: PREVIEW_COUNT, fromDate },
    {
      transport,
      meta,
      enabled: rule !== undefined,
      staleTime: QUERY_STALE_TIMES.STATIC,
      placeholderData: keepPreviousData,
    },
  );
}

/** A series creates and removes orders and tours. */
export const syncAfterSeriesChange = (queryClient: QueryClient): Promise<void> => refreshTourPlanning(queryClient);

export function scheduleSyncAfterSeriesChange(queryClient: QueryClient): void {
  // The change itself has succeeded; queries report their own failures.
  syncAfterSeriesChange(queryClient).catch(() => {});
}

const SERIES_KEYS = [method.listSeries, method.getSeries, method.listSeriesDays].map((schema: DescMethodUnary) =>
  createConnectQueryKey({ schema, transport, cardinality: "finite" }),
);

/** After any change of a series, by this screen or by one that creates orders. */
export function refreshSeries(queryClient: QueryClient): void {
  for (const queryKey of SERIES_KEYS) reloadQueries(queryClient, { queryKey }).catch(() => {});
  scheduleSyncAfterSeriesChange(queryClient);
}

function requireSeries({ result }: { result?: Series | undefined }): Series {
  if (!result) throw new Error("SeriesService response did not include a series");
  return result;
}

/** Begins a series. */
export function useCreateSeries() {
  const queryClient = useQueryClient();
  return useChange({
    send: async (request: MessageInitShape<typeof CreateSeriesRequestSchema>, attempt) =>
      requireSeries(await client.createSeries({ ...request, requestId: `series:create:${attempt}` })),
    ifUnanswered: {
      newIn: async () => (await client.listSeries({ includeEnded: true })).series,
      isIt: ({ label, rule }, sent) => label === sent.label && shows(rule, sent.rule),
    },
    onSuccess: () => refreshSeries(queryClient),
  });
}

/** Saves what a form has changed. The form finds out itself whether it has arrived. */
export const updateSeries = async (request: MessageInitShape<typeof UpdateSeriesRequestSchema>, attempt: string) =>
  requireSeries(await client.updateSeries({ ...request, requestId: `series:update:${attempt}` }));

type SeriesRequest = { id: string; etag: string };

type SeriesChange<Request extends SeriesRequest> = {
  /** Request ids begin with it. */
  name: string;
  send: (request: Request & { requestId: string }) => Promise<{ result?: Series | undefined }>;
  /** Whether a series, or the latest event that is like this change, is as the change would have it. */
  isMade: (series: Series, request: Request, events: readonly SeriesEvent[]) => boolean;
};

function useSeriesChange<Request extends SeriesRequest>({ name, send, isMade }: SeriesChange<Request>) {
  const queryClient = useQueryClient();
  return useChange({
    send: async (request: Request, attempt) =>
      requireSeries(await send({ ...request, requestId: `series:${name}:${attempt}` })),
    ifUnanswered: async (request) => {
      const { series, events } = await client.getSeries({ id: request.id });
      return series && series.etag !== request.etag && isMade(series, request, events) ? series : undefined;
    },
    onSuccess: () => refreshSeries(queryClient),
    // A colleague was quicker: the next try goes on from what he has left.
    onError: (error) => isVersionConflict(error) && refreshSeries(queryClient),
  });
}

const DATE_EVENTS = new Map([
  [SeriesEventType.DATE_SKIPPED, SeriesOccurrenceAction.SKIP],
  [SeriesEventType.DATE_RESTORED, SeriesOccurrenceAction.RESTORE],
  [SeriesEventType.DATE_ADDED, SeriesOccurrenceAction.ADD],
]);

/** Takes one day out of a series, or puts it in. */
export const useSetSeriesDate = () =>
  useSeriesChange({
    name: "date",
    send: client.setSeriesDate,
    isMade(_, { date, action }: SeriesRequest & { date: Day; action: SeriesOccurrenceAction }, events) {
      const latest = events.find((event) => DATE_EVENTS.has(event.type) && shows(event.date, date));
      return latest !== undefined && DATE_EVENTS.get(latest.type) === action;
    },
  });

export const usePauseSeries = () =>
  useSeriesChange({
    name: "pause",
    send: client.pauseSeries,
    isMade: ({ status, pausedFrom }, { fromDate }: SeriesRequest & { fromDate: Day }) =>
      status === SeriesStatus.PAUSED && shows(pausedFrom, fromDate),
  });

export const useResumeSeries = () =>
  useSeriesChange({
    name: "resume",
    send: client.resumeSeries,
    isMade: ({ status }, _: SeriesRequest & { fromDate: Day }) => status === SeriesStatus.ACTIVE,
  });

export const useEndSeries = () =>
  useSeriesChange({
    name: "end",
    send: client.endSeries,
    isMade: ({ status, lastDate }, sent: SeriesRequest & { lastDate: Day }) =>
      status === SeriesStatus.ENDED && shows(lastDate, sent.lastDate),
  });
