import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useInfiniteQuery, useQuery } from "@connectrpc/connect-query";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { vehiclesTransport as transport } from "#app/runtime";
import {
  FleetEnergyExportFormat,
  type FleetEnergyReportStatus,
  FleetEnergyService,
  type GetFleetEnergySummaryResponse,
  type ListFleetEnergyExportsResponse,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type EnergyForm, toEnergyReportRequest } from "../rules/energy-form";
import { toEnergyExport, toEnergyReport, toEnergySummary } from "../rules/energy-report";

const energy = createClient(FleetEnergyService, transport);
const energyQueries = createConnectQueryKey({ schema: FleetEnergyService, cardinality: undefined });
const PAGE_SIZE = 200;

const options = (organizationId: string | null) => ({
  transport,
  enabled: organizationId !== null,
  staleTime: 30_000,
  meta: { silent: true },
});

/** All receipts of the fleet, the latest first. They arrive page by page. */
export function useEnergyReports(organizationId: string | null) {
  const request = useMemo(
    () => ({ organizationId: organizationId ?? "", pageSize: PAGE_SIZE, pageToken: "" }),
    [organizationId],
  );
  const query = useInfiniteQuery(FleetEnergyService.method.listFleetEnergyReports, request, {
    ...options(organizationId),
    pageParamKey: "pageToken",
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
  });
  const { data, hasNextPage, isFetchingNextPage, isFetchNextPageError, fetchNextPage } = query;
  const isWaiting = hasNextPage && !isFetchingNextPage && !isFetchNextPageError;
  useEffect(() => {
    if (isWaiting) fetchNextPage();
  }, [isWaiting, fetchNextPage]);
  const reports = useMemo(() => data?.pages.flatMap((page) => page.reports.map(toEnergyReport)) ?? [], [data]);
  return { ...query, reports };
}

const readSummary = ({ summary }: GetFleetEnergySummaryResponse) => (summary ? toEnergySummary(summary) : null);
const readExports = ({ exports }: ListFleetEnergyExportsResponse) => exports.map(toEnergyExport);

export const useEnergySummary = (organizationId: string | null) =>
  useQuery(
    FleetEnergyService.method.getFleetEnergySummary,
    { organizationId: organizationId ?? "" },
    { ...options(organizationId), select: readSummary },
  );

export const useEnergyExports = (organizationId: string | null) =>
  useQuery(
    FleetEnergyService.method.listFleetEnergyExports,
    { organizationId: organizationId ?? "" },
    { ...options(organizationId), select: readExports },
  );

function useEnergyWrite<Variables, Result>(write: (variables: Variables) => Promise<Result>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: write,
    onSuccess: () => queryClient.invalidateQueries({ queryKey: energyQueries }),
    meta: { silent: true },
  });
}

export const useCreateEnergyReport = () =>
  useEnergyWrite(async ({ organizationId, form }: { organizationId: string; form: EnergyForm }) => {
    const { report } = await energy.createFleetEnergyReport({ report: toEnergyReportRequest(form, organizationId) });
    if (!report) throw new Error("Energy report creation returned no report.");
    return toEnergyReport(report);
  });

type Review = { organizationId: string; id: string; status: FleetEnergyReportStatus; note: string };
export const useReviewEnergyReport = () => useEnergyWrite((review: Review) => energy.reviewFleetEnergyReport(review));

type Export = { organizationId: string; start: Date; end: Date };
/** Hands the approved receipts of a period to accounting. */
export const useExportEnergyReports = () =>
  useEnergyWrite(({ organizationId, start, end }: Export) =>
    energy.createFleetEnergyExport({
      organizationId,
      format: FleetEnergyExportFormat.CSV,
      periodStart: timestampFromDate(start),
      periodEnd: timestampFromDate(end),
    }),
  );
