import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { useEffect, useMemo, useRef, useState } from "react";
import {
  type AnalyticsRange,
  PageTokenPagination,
  ReportFailure,
  ReportPanel,
  usePageTokenPagination,
} from "#app/analytics";
import { listAllFacilityVisits, useFacilityVisits } from "#app/dispatch/facilities";
import { formatLatenessDuration, formatOrderReference } from "#app/order-detail";
import { FacilityFlowDirection, type FacilityVisit } from "#sdk/gen/facilities/v1/facilities_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { RecordTable, type RecordTableColumn } from "#ui/tables";
import type { VisitGroup } from "./facility-breakdown";
import { buildFacilityPunctualityCsv, minutesBetween } from "./facility-csv";
import { FACILITY_OUTCOME_FILTERS, facilityOutcome } from "./facility-outcomes";
import { Choice, ExportButton, FilterChip } from "./report-parts";
import { useCsvExport } from "./use-csv-export";

const TABLE_PAGE_SIZE = 25;

type OutcomeFilter = keyof typeof FACILITY_OUTCOME_FILTERS;
const FILTER_NAMES = Object.keys(FACILITY_OUTCOME_FILTERS) as OutcomeFilter[];

const OUTCOME_CLASSES = { onTime: "text-green-text", late: "text-red-text", noShow: "text-trovela-navy" };

type FacilityVisitListProps = {
  facilityId: string;
  range: AnalyticsRange;
  group: VisitGroup | null;
  onClearGroup: () => void;
  onOpenOrder: ((orderId: string) => void) | undefined;
};

/** The visits behind the numbers, on the page and as a file. */
export function FacilityVisitList({ facilityId, range, group, onClearGroup, onOpenOrder }: FacilityVisitListProps) {
  const t = useTranslations("facilityPunctuality");
  const locale = useLocale();
  const [outcome, setOutcome] = useState<OutcomeFilter>("all");
  const { fromDate, toDate, timezone } = range;
  const filter = { facilityId, fromDate, toDate, ...group?.filter, punctuality: FACILITY_OUTCOME_FILTERS[outcome] };
  const pager = usePageTokenPagination(JSON.stringify(filter));
  const page = { pageSize: TABLE_PAGE_SIZE, pageToken: pager.pageToken };
  const { data, isPending, isFetching, refetch } = useFacilityVisits(filter, page);
  const { state, exportCsv } = useCsvExport();
  const heading = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (group) heading.current?.scrollIntoView({ block: "nearest" });
  }, [group]);

  const directionOf = ({ direction }: FacilityVisit) =>
    t(direction === FacilityFlowDirection.INBOUND ? "directions.inbound" : "directions.outbound");
  const saveCsv = () =>
    exportCsv(
      async () =>
        buildFacilityPunctualityCsv(await listAllFacilityVisits(filter), timezone, {
          column: (column) => t(`csv.${column}`),
          outcome: (key) => t(`outcomes.${key}`),
          direction: directionOf,
          unknownCarrier: t("unknownCarrier"),
        }),
      `termintreue-${fromDate}-${toDate}.csv`,
    );

  const formats = useMemo(
    () => ({
      day: new Intl.DateTimeFormat(locale, { dateStyle: "medium", timeZone: timezone }),
      time: new Intl.DateTimeFormat(locale, { timeStyle: "short", timeZone: timezone }),
    }),
    [locale, timezone],
  );
  const time = (at: Timestamp | undefined) => (at ? formats.time.format(timestampDate(at)) : "");
  const minutes = (value: number | undefined) => (value === undefined ? "—" : formatLatenessDuration(value, locale));

  const columns: RecordTableColumn<FacilityVisit>[] = [
    {
      id: "order",
      header: t("columns.order"),
      cell: ({ orderReference, orderId, carrierName }) => (
        <>
          <span className="font-medium">{formatOrderReference(orderReference || orderId)}</span>
          <span className="block text-trovela-grey text-xs">{carrierName || t("unknownCarrier")}</span>
        </>
      ),
    },
    {
      id: "slot",
      header: t("columns.slot"),
      className: "whitespace-nowrap tabular-nums",
      cell: (visit) => (
        <>
          {[time(visit.scheduledStart), time(visit.scheduledEnd)].join("–")}
          <span className="block text-trovela-grey text-xs">
            {[visit.scheduledStart && formats.day.format(timestampDate(visit.scheduledStart)), directionOf(visit)]
              .filter(Boolean)
              .join(" · ")}
          </span>
        </>
      ),
    },
    {
      id: "result",
      header: t("columns.result"),
      className: "whitespace-nowrap",
      cell: ({ evaluation }) => {
        const key = facilityOutcome(evaluation);
        if (!key || !evaluation) return "—";
        const { deviationMinutes, checkedInAt } = evaluation;
        return (
          <>
            <span className={OUTCOME_CLASSES[key]}>
              {key === "late"
                ? t("lateBy", { duration: formatLatenessDuration(deviationMinutes, locale) })
                : t(`outcomes.${key}`)}
            </span>
            {checkedInAt && (
              <span className="block text-trovela-grey text-xs">{t("checkedInAt", { time: time(checkedInAt) })}</span>
            )}
          </>
        );
      },
    },
    ...(["wait", "onSite"] as const).map((id) => ({
      className: "whitespace-nowrap text-end tabular-nums",
      headerClassName: "text-end",
      id,
      header: t(`columns.${id}`),
      cell: ({ evaluation, serviceStartedAt, completedAt }: FacilityVisit) =>
        minutes(minutesBetween(evaluation?.checkedInAt, id === "wait" ? serviceStartedAt : completedAt)),
    })),
  ];

  function list() {
    if (isPending) return <Skeleton className="h-80 w-full" />;
    if (!data) return <ReportFailure message={t("error")} retryLabel={t("retry")} onRetry={refetch} />;
    if (data.visits.length === 0) return <p className="py-6 text-sm text-trovela-grey">{t("noVisits")}</p>;
    return (
      <RecordTable
        ariaLabel={t("visits")}
        columns={columns}
        records={data.visits}
        loadingContent={null}
        getId={({ bookingId }) => bookingId}
        {...(onOpenOrder && {
          getRowProps: () => ({ title: t("columns.open") }),
          onActivate: ({ orderId }: FacilityVisit) => onOpenOrder(orderId),
        })}
        size="compact"
        tone="brand"
      />
    );
  }

  return (
    <div ref={heading}>
      <ReportPanel
        title={t("visits")}
        actions={
          <div className="flex flex-wrap items-center gap-2">
            {group && (
              <FilterChip
                name={group.name}
                removeLabel={t("clearFilter", { name: group.name })}
                onRemove={onClearGroup}
              />
            )}
            <Choice
              label={t("columns.result")}
              value={outcome}
              onChange={setOutcome}
              options={FILTER_NAMES.map((value) => ({ value, label: t(`outcomeFilters.${value}`) }))}
            />
            <ExportButton
              state={state}
              label={t("export")}
              busyLabel={t("exporting")}
              failureText={t("exportFailed")}
              onExport={saveCsv}
            />
          </div>
        }
      >
        {list()}
        <PageTokenPagination
          previousLabel={t("previous")}
          nextLabel={t("next")}
          canGoBack={pager.canGoBack}
          nextPageToken={data?.nextPageToken}
          busy={isFetching}
          onBack={pager.goBack}
          onForward={pager.goForward}
        />
      </ReportPanel>
    </div>
  );
}
