/*
 * Lists the single arrivals behind the report, a page at a time, and prepares the same selection
 * as a CSV file. Period, selected group and outcome are merged into one filter that drives the
 * paging, the page query and the export alike, so table and file describe the same arrivals. This
 * component supplies columns, labels and data, while PunctualityList does the rendering.
 */
import { useState } from "react";
import { formatLatenessDuration, formatOrderReference, punctualityOfArrival } from "#app/orders";
import { WaypointArrivalPunctuality, type WaypointArrivalRecord, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import type { RecordTableColumn } from "#ui/tables";
import { usePageTokenPagination } from "../data/use-page-token-pagination";
import type { AnalyticsRange } from "../rules/analytics-range";
import type { ArrivalGroup } from "./arrival-breakdown";
import { buildArrivalPunctualityCsv } from "./arrival-csv";
import { listAllWaypointArrivals, useWaypointArrivals } from "./arrivals-query";
import { PunctualityList, useArrivalFormats } from "./punctuality-list";

/**
 * "all" is sent as UNSPECIFIED, so the query always carries a punctuality value. The keys double
 * as translation keys, and their order here is the order of the choices.
 */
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
  /**
   * Null while no row of the breakdown is selected. The parent owns it, because the breakdown sets
   * it and this list clears it.
   */
  group: ArrivalGroup | null;
  onClearGroup: () => void;
  onOpenOrder: (orderId: string) => void;
};

/** The arrivals behind the numbers, on the page and as a file. */
export function ArrivalList({ range, group, onClearGroup, onOpenOrder }: ArrivalListProps) {
  const t = useTranslations("fleetPunctuality");
  const locale = useLocale();
  const [outcome, setOutcome] = useState<OutcomeFilter>("all");
  // With no group the spread adds nothing, leaving the period and the outcome.
  const filter = { ...range, ...group?.filter, punctuality: OUTCOME_FILTERS[outcome] };
  // The filter is a new object on every render, so the pager is keyed by its text, which stays
  // equal as long as the values do. A page token belongs to the filter it was issued for, so
  // anything that narrows the list has to be part of this text. A bigint field would make
  // JSON.stringify throw.
  const pager = usePageTokenPagination(JSON.stringify(filter));
  const page = useWaypointArrivals(filter, pager.pageToken);
  const { day, time } = useArrivalFormats(range.timezone);

  // Shared by the table and the file, so a stop is called the same in both. Stops that are neither
  // pickup nor dropoff are numbered by their index, with 0 when the record has no waypoint.
  const stopLabel = ({ waypoint }: WaypointArrivalRecord) => {
    if (waypoint?.kind === WaypointKind.PICKUP) return t("stops.pickup");
    if (waypoint?.kind === WaypointKind.DROPOFF) return t("stops.dropoff");
    return t("stops.stop", { number: waypoint?.index ?? 0 });
  };
  // Fetches the arrivals anew under the current filter instead of using the rows on screen, which
  // are just one page. Nothing is requested until the function is called, and a failed request
  // rejects the promise for the caller to handle.
  const buildCsv = async () =>
    buildArrivalPunctualityCsv(await listAllWaypointArrivals(filter), range.timezone, {
      column: (column) => t(`csv.${column}`),
      outcome: (key) => t(`outcomes.${key}`),
      stop: stopLabel,
      noCustomer: t("noCustomer"),
    });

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
      // Both times are formatted in the time zone of the range. The day below is that of the
      // start, or of the end if the window has no start.
      cell: ({ timeWindow }) => (
        <>
          {[time(timeWindow?.start), time(timeWindow?.end)].join("–")}
          <span className="block text-trovela-grey text-xs">{day(timeWindow?.start ?? timeWindow?.end)}</span>
        </>
      ),
    },
    {
      id: "result",
      header: t("columns.result"),
      className: "whitespace-nowrap",
      // A record without a punctuality result gets a dash. On time is a plain label, whereas early
      // and late name the distance to the window: for an outcome "late", the key is
      // "deviation.late" and minutesOutside is formatted as its duration.
      cell: ({ evaluation, executorName }) => {
        const punctuality = punctualityOfArrival(evaluation);
        if (!punctuality) return "—";
        const { outcome: key, tone, minutesOutside } = punctuality;
        const duration = formatLatenessDuration(minutesOutside, locale);
        return (
          <>
            <span className={TONE_CLASSES[tone]}>
              {key === "onTime" ? t("outcomes.onTime") : t(`deviation.${key}`, { duration })}
            </span>
            <span className="block text-trovela-grey text-xs">
              {joinFacts([t("arrivedAt", { time: time(evaluation?.arrivedAt) }), executorName])}
            </span>
          </>
        );
      },
    },
  ];

  // The row id needs the stop's index as well as the order, since two stops of one order would
  // otherwise share an id. The rows are undefined until the page query has data.
  return (
    <PunctualityList
      namespace="fleetPunctuality"
      title={t("arrivals")}
      emptyText={t("noArrivals")}
      range={range}
      group={group}
      onClearGroup={onClearGroup}
      outcome={outcome}
      outcomes={FILTER_NAMES.map((value) => ({ value, label: t(`outcomeFilters.${value}`) }))}
      onOutcomeChange={setOutcome}
      page={page}
      pager={pager}
      rows={page.data?.arrivals}
      columns={columns}
      getId={({ orderId, waypoint }) => `${orderId}/${waypoint?.index}`}
      onOpenOrder={onOpenOrder}
      buildCsv={buildCsv}
    />
  );
}
