/*
 * Reads receipts, the summary and exports through cached queries, and sends new receipts, reviews
 * and exports as changes. The changes share useEnergyChange, which keeps the cache right
 * afterwards: a receipt in the answer is written straight into the loaded lists, and the service's
 * other queries are marked stale. Each change also describes how to find its result on the server
 * when no answer came. The order in that success handler matters, as a page still loading could
 * otherwise overwrite the new state.
 */
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useInfiniteQuery, useQuery } from "@connectrpc/connect-query";
import { type InfiniteData, matchQuery, type Query, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { vehiclesTransport as transport } from "#app/runtime";
import { type Change, useChange } from "#app/runtime/changes";
import { findListed, pagesByToken, useFurtherPages } from "#app/runtime/queries";
import {
  FleetEnergyExportFormat,
  type FleetEnergyReport,
  type FleetEnergyReportStatus,
  FleetEnergyService,
  type GetFleetEnergySummaryResponse,
  type ListFleetEnergyExportsResponse,
  type ListFleetEnergyReportsResponse,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type EnergyForm, toEnergyReportRequest } from "../rules/energy-form";
import { toEnergyExport, toEnergyReport, toEnergySummary } from "../rules/energy-report";

const energy = createClient(FleetEnergyService, transport);
/**
 * Without a cardinality the key matches both plain and infinite queries, so it covers everything
 * read from this service.
 */
const energyQueries = createConnectQueryKey({ schema: FleetEnergyService, cardinality: undefined });
const PAGE_SIZE = 200;

/**
 * Nothing is fetched while the organization is null. The empty string that the hooks put in its
 * place only satisfies the request's type.
 */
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
    // The last page carries an empty token. It must become undefined, which is how the query
    // learns that there is no further page.
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
  });
  useFurtherPages(query);
  const { data } = query;
  const reports = useMemo(() => {
    // A page that was read after a receipt has come begins with the last one of the page before.
    const listed = data?.pages.flatMap((page) => page.reports).map((report) => [report.id, report] as const);
    // The Map keeps an id at its first position but with the value read last. Pages with a, b and
    // then b, c give a, b, c, with b as the second page had it. Without data the list is empty.
    return [...new Map(listed).values()].map(toEnergyReport);
  }, [data]);
  return { ...query, reports };
}

/**
 * Defined outside the hook so that the function stays the same between renders, and select runs
 * again only when the data changes.
 */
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

/**
 * Matches the receipt lists of every organization and request, but neither the summary nor the
 * exports.
 */
const reportLists = createConnectQueryKey({
  schema: FleetEnergyService.method.listFleetEnergyReports,
  cardinality: undefined,
});
type ReportPages = InfiniteData<ListFleetEnergyReportsResponse>;

/**
 * A receipt without a time counts as 0 and thus sorts as the oldest.
 */
const occurredMs = ({ occurredAt }: FleetEnergyReport) => (occurredAt ? timestampMs(occurredAt) : 0);

/** Shows a receipt as it now is, a new one before those that are older. A fleet may have hundreds of pages of them. */
function withReport(list: ReportPages | undefined, report: FleetEnergyReport): ReportPages | undefined {
  // Returning undefined leaves a query without data untouched, so no list is made up from a single
  // receipt.
  if (!list) return undefined;
  const isIt = ({ id }: FleetEnergyReport) => id === report.id;
  const isOlder = (held: FleetEnergyReport) => occurredMs(held) < occurredMs(report);
  const isHeld = list.pages.some((page) => page.reports.some(isIt));
  // The first page holding something older, or else the last page. With times 50, 40 and then 30,
  // 10, a receipt of 35 goes to the front of the second page. If all loaded receipts are at least
  // as new and more pages follow, the result is -1 and nothing is inserted: the receipt belongs to
  // a page not loaded yet.
  const place = list.pages.findIndex((page) => page.reports.some(isOlder) || !page.nextPageToken);
  const pages = list.pages.map((page, index) => {
    // Goes through all pages, as the same receipt can stand on two of them. It is replaced where
    // it stands, without being sorted again.
    if (isHeld) return { ...page, reports: page.reports.map((held) => (isIt(held) ? report : held)) };
    if (index !== place) return page;
    const newer = page.reports.filter((held) => !isOlder(held));
    return { ...page, reports: [...newer, report, ...page.reports.filter(isOlder)] };
  });
  return { ...list, pages };
}

/**
 * changedReport picks the receipt out of the answer. Without it, or when it finds none, no list is
 * patched and all queries of the service become stale.
 */
function useEnergyChange<Variables, Answer, Found = Answer>(
  change: Change<Variables, Answer, Found>,
  changedReport: (answer: Answer | Found) => FleetEnergyReport | undefined = () => undefined,
) {
  const queryClient = useQueryClient();
  return useChange({
    ...change,
    async onSuccess(answer) {
      const report = changedReport(answer);
      if (report) {
        // A further page on its way would bring the receipt back as it was. The list asks for that page again.
        const isGrowing = ({ state }: Query) => state.fetchMeta?.fetchMore !== undefined;
        // Must finish before the lists are written. Only the loading of further pages is
        // cancelled; a list that is being read anew keeps going and is dealt with by isStale.
        await queryClient.cancelQueries({ queryKey: reportLists, predicate: isGrowing });
        queryClient.setQueriesData<ReportPages>({ queryKey: reportLists }, (list) => withReport(list, report));
      }
      // An idle receipt list already holds the change and is spared, which saves reading all its
      // pages again. A list still fetching may receive data from before the change, so it is
      // marked stale, as are the summary and the exports.
      const isStale = (query: Query) =>
        !report || query.state.fetchStatus !== "idle" || !matchQuery({ queryKey: reportLists }, query);
      return queryClient.invalidateQueries({ queryKey: energyQueries, predicate: isStale });
    },
  });
}

type NewReport = { organizationId: string; form: EnergyForm };

export const useCreateEnergyReport = () =>
  useEnergyChange(
    {
      send: async ({ organizationId, form }: NewReport) => {
        const { report } = await energy.createFleetEnergyReport({
          report: toEnergyReportRequest(form, organizationId),
        });
        // The response type allows the report to be absent. Failing here lets the code that
        // follows rely on having one.
        if (!report) throw new Error("Energy report creation returned no report.");
        return report;
      },
      ifUnanswered: {
        // Reads a single page for the chosen vehicle, so a match is sought among at most 200
        // receipts.
        newIn: async ({ organizationId, form }) => {
          const latest = { organizationId, fleetVehicleId: form.vehicleId, pageSize: PAGE_SIZE, pageToken: "" };
          return (await energy.listFleetEnergyReports(latest)).reports;
        },
        // The vehicle is already narrowed by the request. Amount, time and vendor are not
        // compared, so two receipts with equal quantity and type look the same here.
        isIt: ({ quantity, energyType }, { form }) => quantity === form.quantity && energyType === form.energyType,
      },
    },
    (report) => report,
  );

type Review = { organizationId: string; id: string; status: FleetEnergyReportStatus; note: string };
export const useReviewEnergyReport = () =>
  useEnergyChange(
    {
      // The report may be undefined; every query is then marked stale instead of a list being
      // patched.
      send: async (review: Review) => (await energy.reviewFleetEnergyReport(review)).report,
      async ifUnanswered({ organizationId, id, status }) {
        const read = (pageToken: string) =>
          energy.listFleetEnergyReports({ organizationId, pageSize: PAGE_SIZE, pageToken });
        const report = await findListed("reports", pagesByToken(read), (listed) => listed.id === id);
        // Finding the receipt is not enough: if approval was asked for and it is still submitted,
        // the result is undefined, as if it had not been found.
        return report?.status === status ? report : undefined;
      },
    },
    (report) => report,
  );

type Export = { organizationId: string; start: Date; end: Date };
/** Hands the approved receipts of a period to accounting. `exports` are those that the page shows. */
export const useExportEnergyReports = (exports: ReturnType<typeof readExports> | undefined) =>
  useEnergyChange({
    // No changedReport is given, so a finished export makes the receipt lists stale along with the
    // summary and the exports.
    send: ({ organizationId, start, end }: Export) =>
      energy.createFleetEnergyExport({
        organizationId,
        format: FleetEnergyExportFormat.CSV,
        periodStart: timestampFromDate(start),
        periodEnd: timestampFromDate(end),
      }),
    ifUnanswered: {
      newIn: async ({ organizationId }) => readExports(await energy.listFleetEnergyExports({ organizationId })),
      // Undefined as long as the page has no exports loaded.
      held: () => exports,
      // Compares the start to the millisecond and leaves the end out, so exports with the same
      // start count as equal.
      isIt: ({ periodStart }, { start }) => periodStart?.getTime() === start.getTime(),
    },
  });
