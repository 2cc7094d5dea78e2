/*
 * Loads the punctuality of one facility for a chosen period and shows it as cards, charts, a
 * breakdown and a list of visits. The outer component works out the date range in the facility's
 * time zone, runs the query and decides between skeleton, failure, empty state and report. The
 * inner one draws the report and holds the selected group, which is how the breakdown and the list
 * meet: a row activated in one becomes the filter of the other. The summary arrives once from
 * above, while the list fetches its own pages for the same range.
 */
import { Clock } from "lucide-react";
import { useMemo, useState } from "react";
import { formatLatenessDuration } from "#app/orders";
import { useFacilityPunctuality } from "#app/orders/facilities";
import { platformDate, resolveTimeZone } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import type { Facility, FacilityPunctualitySummary } from "#sdk/gen/facilities/v1/facilities_pb";
import { CHART_PALETTE } from "#ui/charts";
import { useLocale, useTranslations } from "#ui/environment";
import { StatCard } from "#ui/logistics";
import { EmptyState, LoadFailure } from "#ui/tables";
import { OutcomeChart } from "../components/outcome-chart";
import { PeriodSelect } from "../components/period-select";
import { PunctualitySummaryCard } from "../components/punctuality-summary-card";
import { ReportSkeleton } from "../components/report-panel";
import { type AnalyticsRangeDays, analyticsDateRange } from "../rules/analytics-range";
import {
  type FacilityOutcome,
  facilityEvaluatedTotal,
  facilityOnTimeRate,
  facilityRateChange,
  formatRateChangePoints,
} from "../rules/punctuality-rates";
import { facilityPunctualitySeries } from "../rules/punctuality-series";
import { FacilityBreakdown, type VisitGroup } from "./facility-breakdown";
import { FacilityVisitList } from "./facility-visit-list";
import { HowMeasured, LatenessChart, ReportNotice } from "./report-parts";

/**
 * The order here is the order of the segments and chart series; each key also indexes the counts
 * and completes translation keys.
 */
const OUTCOMES = [
  { key: "onTime", color: CHART_PALETTE.success },
  { key: "late", color: CHART_PALETTE.danger },
  { key: "noShow", color: CHART_PALETTE.navy },
] as const satisfies { key: FacilityOutcome; color: string }[];

/**
 * Stands in wherever a message field for counts is unset, so that sums and rates can be worked out
 * without checks for undefined.
 */
const NO_VISITS = { onTime: 0n, late: 0n, noShow: 0n };

type FacilityPunctualityReportProps = {
  facility: Facility;
  period: AnalyticsRangeDays;
  onPeriodChange: (days: AnalyticsRangeDays) => void;
  /** Only for those who may see orders. */
  onOpenOrder?: ((orderId: string) => void) | undefined;
};

/** Whether trucks come to a site in their slots, and how long they wait and stay. */
export function FacilityPunctualityReport(props: FacilityPunctualityReportProps) {
  const { facility, period, onPeriodChange, onOpenOrder } = props;
  const t = useTranslations("facilityPunctuality");
  const timezone = resolveTimeZone(facility.timeZone);
  // The current date is read when the period or the zone changes, not on each render, so `range`
  // stays the same object in between.
  const range = useMemo(() => analyticsDateRange(period, platformDate(), timezone), [period, timezone]);
  // The query takes just the two dates; the zone in `range` is for formatting further down.
  const dates = { fromDate: range.fromDate, toDate: range.toDate };
  const report = useFacilityPunctuality(facility.id, dates);
  const rule = t("rule", { grace: facility.arrivalGraceMinutes });

  // Called as a plain function, not rendered as `<body />`. A component defined in here would be a
  // new type on each render, and React would remount the report and drop its state.
  function body() {
    const summary = report.data?.summary;
    // A query can be pending and failed at once; the second test lets that case through to the
    // failure message instead of an endless skeleton.
    if (report.isPending && !hasFailedToLoad(report)) return <ReportSkeleton label={t("loading")} />;
    // Decided by missing data, not by an error, so a summary already at hand stays on screen.
    if (!summary) return <LoadFailure message={t("error")} onRetry={report.refetch} />;
    // The two notices stand outside the empty check, so they also appear when no visit has been
    // judged.
    return (
      <>
        {summary.unchecked > 0n && <ReportNotice>{t("unchecked", { count: Number(summary.unchecked) })}</ReportNotice>}
        {summary.openPast > 0n && <ReportNotice>{t("openPast", { count: Number(summary.openPast) })}</ReportNotice>}
        {facilityEvaluatedTotal(summary.counts ?? NO_VISITS) === 0n ? (
          <div className="rounded-xl bg-white">
            <EmptyState icon={Clock} title={t("emptyTitle")} description={t("emptyText")} />
          </div>
        ) : (
          <Report summary={summary} facilityId={facility.id} range={range} onOpenOrder={onOpenOrder} />
        )}
      </>
    );
  }

  return (
    <section className="flex flex-col gap-4">
      <header className="flex flex-wrap items-center gap-1">
        <h2 className="font-semibold text-lg">{t("title")}</h2>
        <div className="me-auto">
          <HowMeasured
            label={t("howMeasured")}
            rule={rule}
            articlePath="/business-operations/business-facility-punctuality"
          />
        </div>
        <PeriodSelect period={period} onPeriodChange={onPeriodChange} />
      </header>
      {body()}
    </section>
  );
}

type ReportProps = {
  summary: FacilityPunctualitySummary;
  facilityId: string;
  range: ReturnType<typeof analyticsDateRange>;
  onOpenOrder: ((orderId: string) => void) | undefined;
};

/**
 * Being a component of its own, it keeps the selected group only while it is mounted. When `body`
 * shows the skeleton, a failure or the empty state instead, the selection is gone.
 */
function Report({ summary, facilityId, range, onOpenOrder }: ReportProps) {
  const t = useTranslations("facilityPunctuality");
  const locale = useLocale();
  const [group, setGroup] = useState<VisitGroup | null>(null);
  const counts = summary.counts ?? NO_VISITS;
  // Null means there is no change to show, and the card then gets undefined. A change of exactly
  // zero still gets its text.
  const change = facilityRateChange(counts, summary.previousCounts ?? NO_VISITS);
  // Days without counts become zeros here instead of being dropped, so they still reach the
  // series.
  const series = useMemo(
    () => facilityPunctualitySeries(summary.days.map(({ date, counts }) => ({ date, counts: counts ?? NO_VISITS }))),
    [summary],
  );
  const outcomes = useMemo(() => OUTCOMES.map((outcome) => ({ ...outcome, name: t(`outcomes.${outcome.key}`) })), [t]);
  const [onTime, late, noShow] = [counts.onTime, counts.late, counts.noShow].map(Number) as [number, number, number];
  // Wait and time on site need a truck that came. With 0 on time, 0 late and 3 no-shows, both
  // cards show a dash instead of a duration.
  const hasCheckIns = onTime + late > 0;
  const duration = (minutes: number) => (hasCheckIns ? formatLatenessDuration(minutes, locale) : "—");

  return (
    <>
      <div className="grid gap-4 xl:grid-cols-2">
        <PunctualitySummaryCard
          title={t("metrics.onTimeRate")}
          rate={facilityOnTimeRate(counts)}
          change={change === null ? undefined : t("rateChange", { value: formatRateChangePoints(change, locale) })}
          segments={OUTCOMES.map(({ key, color }) => ({
            key,
            color,
            count: counts[key],
            legend: t(`legend.${key}`, { count: Number(counts[key]) }),
          }))}
          compositionLabel={t("composition", { onTime, late, noShow })}
        />
        <div className="grid gap-4 sm:grid-cols-3 sm:grid-rows-[auto_auto_1fr]">
          <StatCard
            label={t("metrics.typicalDelay")}
            value={late === 0 ? "—" : formatLatenessDuration(summary.typicalDelayMinutes, locale)}
            comparison={t("lateCount", { count: late })}
          />
          <StatCard
            label={t("metrics.typicalWait")}
            value={duration(summary.typicalWaitMinutes)}
            comparison={t("metrics.typicalWaitHint")}
          />
          <StatCard
            label={t("metrics.timeOnSite")}
            value={duration(summary.typicalMinutesOnSite)}
            comparison={t("metrics.timeOnSiteHint")}
          />
        </div>
      </div>
      <div className="grid gap-4 xl:grid-cols-2">
        <OutcomeChart
          title={t(series.granularity === "day" ? "perDay" : "perWeek")}
          series={series}
          outcomes={outcomes}
        />
        {late > 0 && <LatenessChart namespace="facilityPunctuality" buckets={summary.latenessBuckets} />}
      </div>
      <FacilityBreakdown summary={summary} onSelect={setGroup} />
      <FacilityVisitList
        facilityId={facilityId}
        range={range}
        group={group}
        onClearGroup={() => setGroup(null)}
        onOpenOrder={onOpenOrder}
      />
    </>
  );
}
