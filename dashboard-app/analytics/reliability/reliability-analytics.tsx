/*
 * Loads a fleet's reliability figures for a date range and shows them as a summary, a chart over
 * time and a table of carriers. The outer component owns the request and settles loading, failure
 * and the case of no accepted orders, so that the report below it is drawn only with current
 * figures at hand. From there the one response is split up: totals go to the cards, days to the
 * chart and carriers to the table. Counting and rate rules come from the helpers in
 * reliability-figures, which keeps the cards and the table in agreement.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { useQuery } from "@connectrpc/connect-query";
import { ShieldCheck } from "lucide-react";
import { useMemo } from "react";
import { formatMoney, QUERY_STALE_TIMES, paymentsTransport as transport, useActiveOrganization } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import {
  type CarrierReliability,
  FleetReliabilityService,
  type GetFleetReliabilityAnalyticsResponse,
  type ReliabilityFigures,
} from "#sdk/gen/payments/v1/reliability_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { StatCard } from "#ui/logistics";
import { InfoPopover } from "#ui/overlays";
import { EmptyState, LoadFailure, RecordTable, type RecordTableColumn } from "#ui/tables";
import { NUMERIC_COLUMN } from "../components/numeric-column";
import { OutcomeChart } from "../components/outcome-chart";
import { PunctualitySummaryCard } from "../components/punctuality-summary-card";
import { ReportPanel, ReportSkeleton } from "../components/report-panel";
import type { AnalyticsRange } from "../rules/analytics-range";
import { formatRate, formatRateChangePoints } from "../rules/punctuality-rates";
import { keptRate, periodInstants, reliabilityCounts, reliabilitySeries } from "./reliability-figures";

/**
 * The keys must match what reliabilityCounts returns, because they index its result, and they also
 * complete the translation keys under "legend" and "outcomes". The summary segments and the chart
 * both take their order and colours from here.
 */
const OUTCOMES = [
  { key: "kept", color: "#16a34a" },
  { key: "free", color: "#9fa3ae" },
  { key: "paid", color: "#f59e0b" },
  { key: "noShows", color: "#ef4444" },
] as const;

/**
 * Used when the response carries no target of its own: 9,500 of 10,000 is 0.95, shown as 95% in
 * English.
 */
const USUAL_TARGET_BASIS_POINTS = 9_500;

/** How often a fleet kept its word on the marketplace, and what it cost when it did not. */
export function ReliabilityAnalytics({ range }: { range: AnalyticsRange }) {
  const t = useTranslations("fleetReliability");
  const { data: organization } = useActiveOrganization();
  // Both ends are midnights in the range's own time zone, and the end is exclusive: from 1 March
  // to 8 March covers seven days.
  const { start, end } = periodInstants(range);
  // The request waits until the organization is known, so the empty id is never sent. It is marked
  // silent because this component shows the failure itself.
  const report = useQuery(
    FleetReliabilityService.method.getFleetReliabilityAnalytics,
    {
      organizationId: organization?.id ?? "",
      periodStart: timestampFromDate(start),
      periodEnd: timestampFromDate(end),
      timeZone: range.timezone,
    },
    { transport, enabled: Boolean(organization), staleTime: QUERY_STALE_TIMES.DYNAMIC, meta: { silent: true } },
  );
  const { data } = report;
  // A query that is not enabled yet also counts as pending, so the skeleton covers the wait for
  // the organization too. A pending query that hasFailedToLoad reports as failed falls through to
  // the failure message with its retry.
  if (report.isPending && !hasFailedToLoad(report)) return <ReportSkeleton label={t("loading")} />;
  // An answer without current figures is treated like a failed one. If data was loaded before and
  // a later refetch fails, the earlier figures stay on screen.
  if (!data?.current) return <LoadFailure message={t("error")} onRetry={report.refetch} />;
  // A period without accepted orders has no rate to show, so it gets an explanation in place of
  // cards full of zeros.
  if (data.current.acceptedCount === 0) {
    return (
      <div className="rounded-xl bg-white">
        <EmptyState icon={ShieldCheck} title={t("emptyTitle")} description={t("emptyBody")} />
      </div>
    );
  }
  return <Report data={data} current={data.current} />;
}

function Report({ data, current }: { data: GetFleetReliabilityAnalyticsResponse; current: ReliabilityFigures }) {
  const t = useTranslations("fleetReliability");
  const locale = useLocale();
  const counts = reliabilityCounts(current);
  const rate = keptRate(current);
  // This is null when the response has no previous period or when nothing was accepted in it.
  const previousRate = keptRate(data.previous);
  // A target of 0 counts as not set, hence || and not ??. The division turns basis points into the
  // fraction that formatRate and the summary card work with.
  const target = (data.targetBasisPoints || USUAL_TARGET_BASIS_POINTS) / 10_000;
  const threshold = formatRate(target, locale);
  // The difference is between two fractions and is shown in percentage points: 0.95 against 0.92
  // gives about 0.03, which reads "+3". Without a previous rate the card gets no change at all,
  // since a zero would claim that nothing moved.
  const change = rate === null || previousRate === null ? null : rate - previousRate;
  return (
    <>
      <div className="flex items-center gap-1">
        <h3 className="font-semibold text-lg">{t("title")}</h3>
        <InfoPopover label={t("ruleLabel")} title={t("ruleLabel")}>
          <p>{t("rule", { threshold })}</p>
        </InfoPopover>
      </div>
      <div className="grid gap-4 xl:grid-cols-2">
        <PunctualitySummaryCard
          title={t("metrics.kept")}
          rate={rate}
          change={change === null ? undefined : t("rateChange", { value: formatRateChangePoints(change, locale) })}
          segments={OUTCOMES.map(({ key, color }) => ({
            key,
            color,
            count: BigInt(counts[key]),
            legend: t(`legend.${key}`, { count: counts[key] }),
          }))}
          compositionLabel={t("composition", counts)}
          target={{ rate: target, label: t("target", { threshold }) }}
        />
        <div className="grid gap-4 sm:grid-cols-3 sm:grid-rows-[auto_auto_1fr]">
          <StatCard
            label={t("metrics.releases")}
            value={(counts.free + counts.paid).toLocaleString(locale)}
            comparison={counts.paid > 0 && t("paidReleases", { count: counts.paid })}
          />
          <StatCard
            label={t("metrics.noShows")}
            value={counts.noShows.toLocaleString(locale)}
            comparison={counts.noShows === 0 && t("noShowsNone")}
          />
          <StatCard
            label={t("metrics.fees")}
            value={formatMoney(current.cancellationFeeCents, current.currency || "EUR", locale)}
            comparison={t(current.cancellationFeeCents > 0n ? "feesSettled" : "feesNone")}
          />
        </div>
      </div>
      <OverTime days={data.days} />
      <Carriers carriers={data.carriers} />
    </>
  );
}

function OverTime({ days }: { days: GetFleetReliabilityAnalyticsResponse["days"] }) {
  const t = useTranslations("fleetReliability");
  // The series decides its own granularity: up to 62 entries are drawn by the day, more are added
  // up in weeks. The title follows that choice.
  const series = useMemo(() => reliabilitySeries(days), [days]);
  const outcomes = useMemo(() => OUTCOMES.map((outcome) => ({ ...outcome, name: t(`outcomes.${outcome.key}`) })), [t]);
  return (
    <OutcomeChart title={t(series.granularity === "day" ? "perDay" : "perWeek")} series={series} outcomes={outcomes} />
  );
}

function Carriers({ carriers }: { carriers: readonly CarrierReliability[] }) {
  const t = useTranslations("fleetReliability");
  const locale = useLocale();
  // Builds a right-hand column of the table from its id and a formatter. The id also picks the
  // header text, so a new column needs a translation under "columns".
  const numeric = (
    id: "accepted" | "kept" | "releases" | "noShows" | "fees",
    cell: (figures: ReliabilityFigures) => string,
  ): RecordTableColumn<CarrierReliability> => ({
    ...NUMERIC_COLUMN,
    id,
    header: t(`columns.${id}`),
    // A carrier may come without figures; the dash is set here so that the formatters below can
    // rely on having them.
    cell: ({ figures }) => (figures ? cell(figures) : "—"),
  });
  // The kept rate passes through keptRate, so a carrier with no accepted orders shows a dash and
  // not 0%. Fees of zero show a dash as well, and an amount without a currency is shown in euros.
  const columns: RecordTableColumn<CarrierReliability>[] = [
    {
      id: "carrier",
      header: t("columns.carrier"),
      cell: ({ name, subcontractor }) => (
        <>
          <span className="font-medium">{name}</span>
          <span className="block text-trovela-grey text-xs">
            {t(subcontractor ? "kinds.subcontractor" : "kinds.driver")}
          </span>
        </>
      ),
    },
    numeric("accepted", ({ acceptedCount }) => acceptedCount.toLocaleString(locale)),
    numeric("kept", (figures) => formatRate(keptRate(figures), locale)),
    numeric("releases", (figures) => (figures.freeReleaseCount + figures.paidReleaseCount).toLocaleString(locale)),
    numeric("noShows", ({ noShowCount }) => noShowCount.toLocaleString(locale)),
    numeric("fees", ({ cancellationFeeCents, currency }) =>
      cancellationFeeCents > 0n ? formatMoney(cancellationFeeCents, currency || "EUR", locale) : "—",
    ),
  ];
  // Row ids join the subcontractor value and the id, so a driver and a subcontractor that share an
  // id remain two rows.
  return (
    <ReportPanel title={t("breakdown")}>
      {carriers.length === 0 ? (
        <p className="py-2 text-sm text-trovela-grey">{t("noCarriers")}</p>
      ) : (
        <RecordTable
          ariaLabel={t("breakdown")}
          columns={columns}
          records={carriers}
          getId={({ id, subcontractor }) => `${subcontractor}/${id}`}
          size="compact"
          tone="brand"
        />
      )}
    </ReportPanel>
  );
}
