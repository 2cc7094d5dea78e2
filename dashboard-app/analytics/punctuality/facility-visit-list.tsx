/*
 * Shows a facility's visits page by page and supplies what the shared list needs: columns, rows,
 * outcome choices and a CSV builder. Range, selected group and outcome are merged into one filter,
 * and that filter drives the page query, the pagination and the export alike. The group belongs to
 * the parent and the outcome to this component, so clearing one leaves the other in place.
 */
import { useState } from "react";
import { formatLatenessDuration, formatOrderReference } from "#app/orders";
import { listAllFacilityVisits, useFacilityVisits } from "#app/orders/facilities";
import { FacilityFlowDirection, type FacilityVisit } from "#sdk/gen/facilities/v1/facilities_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import type { RecordTableColumn } from "#ui/tables";
import { usePageTokenPagination } from "../data/use-page-token-pagination";
import type { AnalyticsRange } from "../rules/analytics-range";
import type { VisitGroup } from "./facility-breakdown";
import { buildFacilityPunctualityCsv, minutesBetween } from "./facility-csv";
import { FACILITY_OUTCOME_FILTERS, facilityOutcome } from "./facility-outcomes";
import { PunctualityList, useArrivalFormats } from "./punctuality-list";

const TABLE_PAGE_SIZE = 25;

type OutcomeFilter = keyof typeof FACILITY_OUTCOME_FILTERS;
/**
 * The choices on screen come from these keys, so a filter added to the map appears here too and
 * needs an `outcomeFilters` text.
 */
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
  // With no group the spread adds nothing. The outcome comes last, so a group could not override
  // it.
  const filter = { facilityId, fromDate, toDate, ...group?.filter, punctuality: FACILITY_OUTCOME_FILTERS[outcome] };
  // The filter is a new object on each render, but its JSON is equal as long as the values are.
  // Fields must stay plain: `JSON.stringify` throws on a bigint.
  const pager = usePageTokenPagination(JSON.stringify(filter));
  const page = useFacilityVisits(filter, { pageSize: TABLE_PAGE_SIZE, pageToken: pager.pageToken });
  const { day, time } = useArrivalFormats(timezone);

  const directionOf = ({ direction }: FacilityVisit) =>
    t(direction === FacilityFlowDirection.INBOUND ? "directions.inbound" : "directions.outbound");
  // Uses the filter without page size or token, so the file covers the matching visits beyond the
  // page on screen. Nothing is fetched until this is called.
  const buildCsv = async () =>
    buildFacilityPunctualityCsv(await listAllFacilityVisits(filter), timezone, {
      column: (column) => t(`csv.${column}`),
      outcome: (key) => t(`outcomes.${key}`),
      direction: directionOf,
      unknownCarrier: t("unknownCarrier"),
    });
  // Tests for undefined and not for falsiness, because 0 minutes is a real wait and must not turn
  // into a dash.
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
      // The day is that of the slot's start, so a slot from 23:30 to 00:30 is listed under the day
      // it begins, in the zone of the range.
      cell: (visit) => (
        <>
          {[time(visit.scheduledStart), time(visit.scheduledEnd)].join("–")}
          <span className="block text-trovela-grey text-xs">
            {joinFacts([day(visit.scheduledStart), directionOf(visit)])}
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
        // Covers visits without an evaluation and those whose punctuality has no key, so the code
        // below can rely on both values.
        if (!key || !evaluation) return "—";
        const { deviationMinutes, checkedInAt } = evaluation;
        // Only a late visit states its minutes; on-time visits and no-shows get the plain outcome.
        // The check-in time follows when there is one.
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
      // Both columns count from the check-in: the wait ends when service starts, the stay when the
      // visit is completed. Checked in at 10:00, started at 10:20 and completed at 11:05 gives 20
      // and 65 minutes. A missing or earlier end gives a dash.
      cell: ({ evaluation, serviceStartedAt, completedAt }: FacilityVisit) =>
        minutes(minutesBetween(evaluation?.checkedInAt, id === "wait" ? serviceStartedAt : completedAt)),
    })),
  ];

  return (
    <PunctualityList
      namespace="facilityPunctuality"
      title={t("visits")}
      emptyText={t("noVisits")}
      range={range}
      group={group}
      onClearGroup={onClearGroup}
      outcome={outcome}
      outcomes={FILTER_NAMES.map((value) => ({ value, label: t(`outcomeFilters.${value}`) }))}
      onOutcomeChange={setOutcome}
      page={page}
      pager={pager}
      rows={page.data?.visits}
      columns={columns}
      getId={({ bookingId }) => bookingId}
      onOpenOrder={onOpenOrder}
      buildCsv={buildCsv}
    />
  );
}
