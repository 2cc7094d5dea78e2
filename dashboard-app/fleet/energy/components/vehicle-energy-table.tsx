/*
 * Shows what electrification means for the fleet: four cards with totals, and a table with one row
 * for each vehicle in the analysis. The figures and recommendations arrive finished in the
 * analysis, so this code only formats them and matches vehicle ids with names. The numeric columns
 * share one builder, which settles their alignment and the dash for a missing value.
 */
import { useTranslations } from "#ui/environment";
import { Badge, type BadgeProps } from "#ui/foundation";
import { StatCard } from "#ui/logistics";
import { RecordTable, type RecordTableColumn } from "#ui/tables";
import type { EnergyRecommendation, FleetEnergyAnalysis } from "../rules/energy-analysis";
import { useEnergyFormats } from "./use-energy-formats";

/**
 * The recommendation also serves as the translation key for the badge's text, so a new one needs
 * an entry here and a wording under recommendations.
 */
const LOOKS: Record<EnergyRecommendation, BadgeProps["variant"]> = {
  already_electrifying: "success",
  replace_candidate: "info",
  collect_odometer: "warning",
  monitor: "secondary",
};

/**
 * Taken from the analysis type, so the columns follow any change to its rows.
 */
type VehicleRow = FleetEnergyAnalysis["vehicleRows"][number];

/**
 * Builds a right-aligned column. The translated header doubles as the column's id, so two figures
 * in one table need different wordings.
 */
const figure = (header: string, value: (row: VehicleRow) => string | false): RecordTableColumn<VehicleRow> => ({
  id: header,
  header,
  headerClassName: "text-end",
  className: "whitespace-nowrap text-end tabular-nums",
  // False and an empty string both become a dash. A distance of 0 makes the callback return false
  // and shows the dash, while 120 gives 120 km. The CO2e column has no such test, so zero appears
  // there as 0 kg.
  cell: (row) => value(row) || "—",
});

type VehicleEnergyTableProps = { analysis: FleetEnergyAnalysis; vehicleNames: ReadonlyMap<string, string> };

/** What each vehicle's energy costs, and whether an electric one would pay. */
export function VehicleEnergyTable({ analysis, vehicleNames }: VehicleEnergyTableProps) {
  const t = useTranslations("fleetEnergy");
  // money is called without a currency here, so the amounts are written in euros.
  const { number, money, perKm } = useEnergyFormats();
  return (
    <>
      <section aria-label={t("transformation.figures")} className="grid gap-4 @md:grid-cols-2 @4xl:grid-cols-4">
        <StatCard label={t("transformation.electricVehicles")} value={analysis.electricVehicleCount} />
        <StatCard label={t("transformation.candidates")} value={analysis.replacementCandidateCount} />
        <StatCard
          label={t("transformation.fossilPerKm")}
          value={perKm(analysis.fossilCostPerKmCents)}
          comparison={t("transformation.spent", { amount: money(analysis.fossilSpendCents) })}
        />
        <StatCard
          label={t("transformation.electricPerKm")}
          value={perKm(analysis.electricCostPerKmCents)}
          comparison={t("transformation.spent", { amount: money(analysis.electricSpendCents) })}
        />
      </section>
      <div className="rounded-2xl bg-white shadow-xs">
        <RecordTable
          ariaLabel={t("transformation.vehicles")}
          records={analysis.vehicleRows}
          getId={({ vehicleId }) => vehicleId}
          tone="brand"
          size="compact"
          rowClassName="h-12 text-sm"
          columns={[
            {
              id: "vehicle",
              header: t("table.vehicle"),
              className: "font-medium",
              // A vehicle missing from the names keeps its row and shows its id.
              cell: ({ vehicleId }) => vehicleNames.get(vehicleId) ?? vehicleId,
            },
            {
              id: "recommendation",
              header: t("transformation.recommendation"),
              cell: ({ recommendation }) => (
                <Badge variant={LOOKS[recommendation]}>{t(`recommendations.${recommendation}`)}</Badge>
              ),
            },
            figure(t("transformation.distance"), (row) => row.distanceKm > 0 && `${number(row.distanceKm)} km`),
            figure(t("overview.co2e"), (row) => `${number(row.estimatedCo2eKg)} kg`),
            figure(t("transformation.fossil"), (row) => row.fossilSpendCents > 0 && money(row.fossilSpendCents)),
            figure(t("transformation.electric"), (row) => row.electricSpendCents > 0 && money(row.electricSpendCents)),
            figure(t("overview.perKm"), (row) => perKm(row.costPerKmCents)),
          ]}
        />
      </div>
    </>
  );
}
