import type { DescMethodUnary } from "@bufbuild/protobuf";
import { createConnectQueryKey, useMutation, useQuery } from "@connectrpc/connect-query";
import { keepPreviousData, type QueryClient, useQueryClient } from "@tanstack/react-query";
import { QUERY_STALE_TIMES, reloadQueries, toProtoDate, orderTransport as transport } from "#app/runtime";
import { isVersionConflict } from "#app/runtime/records";
import { refreshTourPlanning } from "#app/tours";
import type { RecurrenceRule } from "#sdk/gen/orders/v1/recurrence_pb";
import { SeriesService } from "#sdk/gen/orders/v1/series_pb";

const { method } = SeriesService;
const meta = { silent: true };
const dynamic = { transport, meta, staleTime: QUERY_STALE_TIMES.DYNAMIC };
const PREVIEW_COUNT = 10;

export function useSeriesList(enabled: boolean, includeEnded = false) {
  return useQuery(method.listSeries, { includeEnded }, { ...dynamic, enabled, placeholderData: keepPreviousData });
}

export function useSeriesDetail(id: string | null | undefined) {
  return useQuery(method.getSeries, { id: id ?? "" }, { ...dynamic, enabled: Boolean(id) });
}

/** What becomes of a series on each day of a range. */
export function useSeriesOccurrences(id: string | undefined, from: string | undefined, to: string | undefined) {
  const request = { id: id ?? "", fromDate: toProtoDate(from ?? ""), toDate: toProtoDate(to ?? "") };
  return useQuery(method.listSeriesDays, request, { ...dynamic, enabled: Boolean(id && from && to) });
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

/** Names one change of a series. Whoever tries the same change again sends the same key. */
export function seriesOperationKey(operation: string): string {
  const id = globalThis.crypto?.randomUUID?.() ?? `${Date.now()}-${performance.now()}`;
  return `series:${operation}:${id}`;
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

function useSeriesWrite() {
  const queryClient = useQueryClient();
  return {
    transport,
    meta,
    onSuccess: () => refreshSeries(queryClient),
    // A colleague was quicker: the next try goes on from what he has left.
    onError: (error: unknown) => isVersionConflict(error) && refreshSeries(queryClient),
  };
}

export const useCreateSeries = () => useMutation(method.createSeries, useSeriesWrite());
export const useUpdateSeries = () => useMutation(method.updateSeries, useSeriesWrite());
export const useSetSeriesDate = () => useMutation(method.setSeriesDate, useSeriesWrite());
export const usePauseSeries = () => useMutation(method.pauseSeries, useSeriesWrite());
export const useResumeSeries = () => useMutation(method.resumeSeries, useSeriesWrite());
export const useEndSeries = () => useMutation(method.endSeries, useSeriesWrite());
