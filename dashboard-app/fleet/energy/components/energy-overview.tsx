/*
 * Shows the fleet's energy figures as two rows of cards, with a line of notes below when there is
 * something to note. Money totals and report counts come from the summary; CO2e, cost per
 * kilometre and known distance come from the analysis. Apart from adding the submitted and
 * in-review counts for the pending card, it only formats what it is given.
 */
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { StatCard } from "#ui/logistics";
import type { FleetEnergyAnalysis } from "../rules/energy-analysis";
import type { EnergySummary } from "../rules/energy-report";
import { useEnergyFormats } from "./use-energy-formats";

type EnergyOverviewProps = { summary: EnergySummary; analysis: FleetEnergyAnalysis };

/** What the fleet's energy costs, and where its receipts stand. */
export function EnergyOverview({ summary, analysis }: EnergyOverviewProps) {
  const t = useTranslations("fleetEnergy");
  // number rounds to whole units unless told otherwise, so 1234.6 litres reads as 1,235 in an
  // English locale. perKm writes a dash for a null cost.
  const { number, money, perKm } = useEnergyFormats();
  const reports = (count: number) => t("overview.reports", { count });
  // The last two counts are each compared with zero twice below: once so that no empty paragraph
  // appears, and once so that a count of zero reaches joinFacts as false instead of as a text
  // about nothing.
  const { submittedCount, inReviewCount, approvedCount, rejectedCount, anomalyCount } = summary;
  return (
    <>
      <section aria-label={t("overview.spend")} className="grid gap-4 @md:grid-cols-2 @4xl:grid-cols-4">
        <StatCard label={t("overview.total")} value={money(summary.totalGrossAmountCents)} />
        <StatCard
          label={t("overview.pending")}
          value={money(summary.pendingGrossAmountCents)}
          comparison={reports(submittedCount + inReviewCount)}
        />
        <StatCard
          label={t("overview.approved")}
          value={money(summary.approvedGrossAmountCents)}
          comparison={reports(approvedCount)}
        />
        <StatCard label={t("overview.exported")} value={money(summary.exportedGrossAmountCents)} />
      </section>
      <section aria-label={t("overview.consumption")} className="grid gap-4 @md:grid-cols-2 @4xl:grid-cols-4">
        <StatCard label={t("overview.fuel")} value={`${number(summary.totalFuelLiters)} l`} />
        <StatCard label={t("overview.charging")} value={`${number(summary.totalChargingKwh)} kWh`} />
        <StatCard
          label={t("overview.co2e")}
          value={`${number(analysis.estimatedCo2eKg)} kg`}
          comparison={t("overview.estimated")}
        />
        <StatCard
          label={t("overview.perKm")}
          value={perKm(analysis.costPerKmCents)}
          comparison={t("overview.distance", { km: number(analysis.knownDistanceKm) })}
        />
      </section>
      {(anomalyCount > 0 || rejectedCount > 0) && (
        <p className="text-sm text-trovela-grey">
          {joinFacts([
            anomalyCount > 0 && t("overview.anomalies", { count: anomalyCount }),
            rejectedCount > 0 && t("overview.rejected", { count: rejectedCount }),
          ])}
        </p>
      )}
    </>
  );
}
