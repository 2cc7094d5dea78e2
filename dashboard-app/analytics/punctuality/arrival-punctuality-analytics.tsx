/*
 * Shows how well a fleet met its time windows over a period. The outer component loads the summary
 * and settles loading, failure and the case of no evaluated arrivals; Report then draws the rest
 * from a summary that is certain to exist. Within the report, the selected group is the link
 * between its parts: the breakdown sets it, and the arrival list filters by it and can clear it.
 * The cards, charts and breakdown share the one summary, while the list is given the range to load
 * its own arrivals.
 */
import { Clock } from "lucide-react";
import { useMemo, useState } from "react";
import { useFleetSettings } from "#app/fleet/settings";
import { formatLatenessDuration } from "#app/orders";
import { DashboardLink, useActiveOrganization } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import type { ArrivalCounts, WaypointPunctualitySummary } from "#sdk/gen/orders/v1/order_pb";
import { CHART_PALETTE } from "#ui/charts";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { StatCard } from "#ui/logistics";
import { EmptyState, LoadFailure } from "#ui/tables";
import { OutcomeChart } from "../components/outcome-chart";
import { PunctualitySummaryCard } from "../components/punctuality-summary-card";
import { ReportSkeleton } from "../components/report-panel";
import type { AnalyticsRange } from "../rules/analytics-range";
import {
  type ArrivalOutcome,
  arrivalEvaluatedTotal,
  arrivalOnTimeRate,
  arrivalRateChange,
  formatRate,
  formatRateChangePoints,
} from "../rules/punctuality-rates";
import { arrivalPunctualitySeries } from "../rules/punctuality-series";
import { ArrivalBreakdown, type ArrivalGroup } from "./arrival-breakdown";
import { ArrivalList } from "./arrival-list";
import { usePunctualitySummary } from "./arrivals-query";
import { HowMeasured, LatenessChart, ReportNotice } from "./report-parts";

/**
 * One order and one set of colours for the summary card and the chart, so an outcome looks the
 * same in both. The keys also index the counts and the translations.
 */
const OUTCOMES = [
  { key: "onTime", color: CHART_PALETTE.success },
  { key: "early", color: CHART_PALETTE.warning },
  { key: "late", color: CHART_PALETTE.danger },
] as const satisfies { key: ArrivalOutcome; color: string }[];

/**
 * Used wherever the response leaves a counts message unset. The fields are bigint like those of
 * the service, because mixing them with plain numbers in a sum would throw.
 */
const NO_ARRIVALS = { onTime: 0n, early: 0n, late: 0n };

type ArrivalPunctualityAnalyticsProps = { range: AnalyticsRange; onOpenOrder: (orderId: string) => void };

/** How many agreed time windows a fleet has met, who missed them and by how much. */
export function ArrivalPunctualityAnalytics({ range, onOpenOrder }: ArrivalPunctualityAnalyticsProps) {
  const t = useTranslations("fleetPunctuality");
  const report = usePunctualitySummary(range);
  const summary = report.data?.summary;
  // The order of these checks matters. A load that has failed must not be held in the skeleton,
  // and the error appears only when there is no summary at all, so a report already loaded stays
  // on screen if a later refresh fails.
  if (report.isPending && !hasFailedToLoad(report)) return <ReportSkeleton label={t("loading")} />;
  if (!summary) return <LoadFailure message={t("error")} onRetry={report.refetch} />;
  // Arrivals may exist and still lack an evaluation, so the notice about them is shown next to the
  // empty state too. The comparison needs 0n, as a bigint is never strictly equal to 0.
  if (arrivalEvaluatedTotal(summary.counts ?? NO_ARRIVALS) === 0n) {
    return (
      <>
        <NoArrivals />
        {summary.unevaluated > 0n && (
          <ReportNotice>{t("unevaluated", { count: Number(summary.unevaluated) })}</ReportNotice>
        )}
      </>
    );
  }
  // A component of its own because its state and memos are hooks, which could not be called after
  // the early returns above.
  return <Report summary={summary} range={range} onOpenOrder={onOpenOrder} />;
}

/** Without time windows there is nothing to be in time for. */
function NoArrivals() {
  const t = useTranslations("fleetPunctuality");
  const { data: organization } = useActiveOrganization();
  const { data: settings } = useFleetSettings(organization?.id);
  // Compared with false on purpose: while the settings are loading the value is undefined, and the
  // page then shows the waiting text rather than claiming that windows are switched off and
  // offering the link.
  const isWindowsOff = settings?.internalOrderTimeWindowsEnabled === false;
  return (
    <div className="rounded-xl bg-white">
      <EmptyState
        icon={Clock}
        title={t("emptyTitle")}
        description={isWindowsOff ? t("emptyWindowsOff") : t("emptyWaiting")}
        action={
          isWindowsOff && (
            <Button asChild variant="outline" size="chat">
              <DashboardLink href="/fleet/fleet?tab=operations-internal-orders">{t("openSettings")}</DashboardLink>
            </Button>
          )
        }
      />
    </div>
  );
}

type ReportProps = ArrivalPunctualityAnalyticsProps & { summary: WaypointPunctualitySummary };

function Report({ summary, range, onOpenOrder }: ReportProps) {
  const t = useTranslations("fleetPunctuality");
  const locale = useLocale();
  // Kept here because breakdown and list are siblings. Null means that the list isn't narrowed to
  // a group.
  const [group, setGroup] = useState<ArrivalGroup | null>(null);
  const counts = summary.counts ?? NO_ARRIVALS;
  // Null when there is no change to state; the card then gets undefined and leaves the comparison
  // text out, whereas a real change of 0 is still passed on.
  const change = arrivalRateChange(counts, summary.previousCounts ?? NO_ARRIVALS);
  // Depends on the summary alone, so choosing a group in the breakdown does not rebuild the
  // series. Days without counts enter as zeros and keep their place. The resulting granularity
  // also picks the chart's title, per day or per week.
  const series = useMemo(
    () => arrivalPunctualitySeries(summary.days.map(({ date, counts }) => ({ date, counts: counts ?? NO_ARRIVALS }))),
    [summary],
  );
  // Rebuilt only when the translation function changes, which gives the chart the same array
  // between other renders.
  const outcomes = useMemo(() => OUTCOMES.map((outcome) => ({ ...outcome, name: t(`outcomes.${outcome.key}`) })), [t]);
  // The message takes a plain number to choose its plural form, hence the conversion from bigint.
  const arrivals = (of: ArrivalCounts | undefined) =>
    t("arrivalCount", { count: Number(arrivalEvaluatedTotal(of ?? NO_ARRIVALS)) });
  // With zero late arrivals the typical delay reads as a dash and the lateness chart is left out,
  // since there is no delay to describe.
  const lateCount = Number(counts.late);

  // The pickup and delivery cards each pair their rate with the number of arrivals it rests on, so
  // a high rate from a handful of stops can be recognised as such.
  return (
    <>
      <div className="flex items-center gap-1">
        <h3 className="font-semibold text-lg">{t("title")}</h3>
        <HowMeasured
          label={t("howMeasured")}
          rule={t("rule")}
          articlePath="/delivery-fleet/fleet-time-window-punctuality"
        />
      </div>
      <div className="grid gap-4 xl:grid-cols-2">
        <PunctualitySummaryCard
          title={t("metrics.onTimeRate")}
          rate={arrivalOnTimeRate(counts)}
          change={change === null ? undefined : t("rateChange", { value: formatRateChangePoints(change, locale) })}
          segments={OUTCOMES.map(({ key, color }) => ({
            key,
            color,
            count: counts[key],
            legend: t(`legend.${key}`, { count: Number(counts[key]).toLocaleString(locale) }),
          }))}
          compositionLabel={t("composition", {
            onTime: Number(counts.onTime),
            early: Number(counts.early),
            late: lateCount,
          })}
        />
        <div className="grid gap-4 sm:grid-cols-3 sm:grid-rows-[auto_auto_1fr]">
          <StatCard
            label={t("metrics.pickups")}
            value={formatRate(arrivalOnTimeRate(summary.pickupCounts ?? NO_ARRIVALS), locale)}
            comparison={arrivals(summary.pickupCounts)}
          />
          <StatCard
            label={t("metrics.deliveries")}
            value={formatRate(arrivalOnTimeRate(summary.deliveryCounts ?? NO_ARRIVALS), locale)}
            comparison={arrivals(summary.deliveryCounts)}
          />
          <StatCard
            label={t("metrics.typicalDelay")}
            value={lateCount === 0 ? "—" : formatLatenessDuration(summary.typicalDelayMinutes, locale)}
            comparison={t("lateCount", { count: lateCount })}
          />
        </div>
      </div>
      {summary.unevaluated > 0n && (
        <ReportNotice>{t("unevaluated", { count: Number(summary.unevaluated) })}</ReportNotice>
      )}
      <div className="grid gap-4 xl:grid-cols-2">
        <OutcomeChart
          title={t(series.granularity === "day" ? "perDay" : "perWeek")}
          series={series}
          outcomes={outcomes}
        />
        {lateCount > 0 && <LatenessChart namespace="fleetPunctuality" buckets={summary.latenessBuckets} />}
      </div>
      <ArrivalBreakdown summary={summary} onSelect={setGroup} />
      <ArrivalList range={range} group={group} onClearGroup={() => setGroup(null)} onOpenOrder={onOpenOrder} />
    </>
  );
}
