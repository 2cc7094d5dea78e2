import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { useEffect, useMemo, useRef, useState } from "react";
import {
  type AnalyticsRange,
  PageTokenPagination,
  ReportFailure,
  ReportPanel,
  usePageTokenPagination,
} from "#app/analytics";
import { formatLatenessDuration, formatOrderReference, punctualityOfArrival } from "#app/order-detail";
import { WaypointArrivalPunctuality, type WaypointArrivalRecord, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { RecordTable, type RecordTableColumn } from "#ui/tables";
import type { ArrivalGroup } from "./arrival-breakdown";
import { buildArrivalPunctualityCsv } from "./arrival-csv";
import { listAllWaypointArrivals, useWaypointArrivals } from "./arrivals-query";
import { Choice, ExportButton, FilterChip } from "./report-parts";
import { useCsvExport } from "./use-csv-export";

const OUTCOME_FILTERS = {
  all: WaypointArrivalPunctuality.UNSPECIFIED,
  onTime: WaypointArrivalPunctuality.ON_TIME,
  early: WaypointArrivalPunctuality.EARLY,
  late: WaypointArrivalPunctuality.LATE,
};
type OutcomeFilter = keyof typeof OUTCOME_FILTERS;
const FILTER_NAMES = Object.keys(OUTCOME_FILTERS) as OutcomeFilter[];

const TONE_CLASSES = { positive: "text-green-text", warning: "text-amber-text", negative: "text-red-text" };

type ArrivalListProps = {
  range: AnalyticsRange;
  group: ArrivalGroup | null;
  onClearGroup: () => void;
  onOpenOrder: (orderId: string) => void;
};

/** The arrivals behind the numbers, on the page and as a file. */
export function ArrivalList({ range, group, onClearGroup, onOpenOrder }: ArrivalListProps) {
  const t = useTranslations("fleetPunctuality");
  const locale = useLocale();
  const [outcome, setOutcome] = useState<OutcomeFilter>("all");
  const filter = { ...range, ...group?.filter, punctuality: OUTCOME_FILTERS[outcome] };
  const pager = usePageTokenPagination(JSON.stringify(filter));
  const { data, isPending, isFetching, refetch } = useWaypointArrivals(filter, pager.pageToken);
  const { state, exportCsv } = useCsvExport();
  const heading = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (group) heading.current?.scrollIntoView({ block: "nearest" });
  }, [group]);

  const stopLabel = ({ waypoint }: WaypointArrivalRecord) => {
    if (waypoint?.kind === WaypointKind.PICKUP) return t("stops.pickup");
    if (waypoint?.kind === WaypointKind.DROPOFF) return t("stops.dropoff");
    return t("stops.stop", { number: waypoint?.index ?? 0 });
  };
  const saveCsv = () =>
    exportCsv(
      async () =>
        buildArrivalPunctualityCsv(await listAllWaypointArrivals(filter), range.timezone, {
          column: (column) => t(`csv.${column}`),
          outcome: (key) => t(`outcomes.${key}`),
          stop: stopLabel,
          noCustomer: t("noCustomer"),
        }),
      `termintreue-${range.fromDate}-${range.toDate}.csv`,
    );

  const formats = useMemo(() => {
    const timeZone = range.timezone;
    return {
      day: new Intl.DateTimeFormat(locale, { dateStyle: "medium", timeZone }),
      time: new Intl.DateTimeFormat(locale, { timeStyle: "short", timeZone }),
    };
  }, [locale, range.timezone]);
  const time = (at: Timestamp | undefined) => (at ? formats.time.format(timestampDate(at)) : "");

  const columns: RecordTableColumn<WaypointArrivalRecord>[] = [
    {
      id: "order",
      header: t("columns.order"),
      cell: ({ orderId, customerName }) => (
        <>
          <span className="font-medium">{formatOrderReference(orderId)}</span>
          <span className="block text-trovela-grey text-xs">{customerName || t("noCustomer")}</span>
        </>
      ),
    },
    {
      id: "stop",
      header: t("columns.stop"),
      cell: (arrival) => (
        <>
          {stopLabel(arrival)}
          <span className="block text-trovela-grey text-xs">{arrival.address}</span>
        </>
      ),
    },
    {
      id: "window",
      header: t("columns.window"),
      className: "whitespace-nowrap tabular-nums",
      cell: ({ timeWindow }) => {
        const day = timeWindow?.start ?? timeWindow?.end;
        return (
          <>
            {[time(timeWindow?.start), time(timeWindow?.end)].join("–")}
            <span className="block text-trovela-grey text-xs">{day && formats.day.format(timestampDate(day))}</span>
          </>
        );
      },
    },
    {
      id: "result",
      header: t("columns.result"),
      className: "whitespace-nowrap",
      cell: ({ evaluation, executorName }) => {
        const punctuality = punctualityOfArrival(evaluation);
        if (!punctuality) return "—";
        const { outcome: key, tone, minutesOutside, arrivedAt } = punctuality;
        const duration = formatLatenessDuration(minutesOutside, locale);
        return (
          <>
            <span className={TONE_CLASSES[tone]}>
              {key === "onTime" ? t("outcomes.onTime") : t(`deviation.${key}`, { duration })}
            </span>
            <span className="block text-trovela-grey text-xs">
              {[t("arrivedAt", { time: formats.time.format(arrivedAt) }), executorName].filter(Boolean).join(" · ")}
            </span>
          </>
        );
      },
    },
  ];

  function list() {
    if (isPending) return <Skeleton className="h-80 w-full" />;
    if (!data) return <ReportFailure message={t("error")} retryLabel={t("retry")} onRetry={refetch} />;
    if (data.arrivals.length === 0) return <p className="py-6 text-sm text-trovela-grey">{t("noArrivals")}</p>;
    return (
      <RecordTable
        ariaLabel={t("arrivals")}
        columns={columns}
        records={data.arrivals}
        loadingContent={null}
        getId={({ orderId, waypoint }) => `${orderId}/${waypoint?.index}`}
        getRowProps={() => ({ title: t("columns.open") })}
        onActivate={({ orderId }) => onOpenOrder(orderId)}
        size="compact"
        tone="brand"
      />
    );
  }

  return (
    <div ref={heading}>
      <ReportPanel
        title={t("arrivals")}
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
