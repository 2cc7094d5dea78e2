import { useTranslations } from "#ui/environment";
import { Badge, type BadgeProps } from "#ui/foundation";
import { StatCard } from "#ui/logistics";
import { TABLE_HEAD_ROW_CLASS, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from "#ui/tables";
import type { EnergyRecommendation, FleetEnergyAnalysis } from "../rules/energy-analysis";
import { useEnergyFormats } from "./use-energy-formats";

const LOOKS: Record<EnergyRecommendation, BadgeProps["variant"]> = {
  already_electrifying: "success",
  replace_candidate: "info",
  collect_odometer: "warning",
  monitor: "secondary",
};

type VehicleEnergyTableProps = { analysis: FleetEnergyAnalysis; vehicleNames: ReadonlyMap<string, string> };

/** What each vehicle's energy costs, and whether an electric one would pay. */
export function VehicleEnergyTable({ analysis, vehicleNames }: VehicleEnergyTableProps) {
  const t = useTranslations("fleetEnergy");
  const { number, money, perKm } = useEnergyFormats();
  const figure = "text-end tabular-nums";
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
        <Table aria-label={t("transformation.vehicles")} className="text-sm">
          <TableHeader>
            <TableRow tone="brand" className={TABLE_HEAD_ROW_CLASS}>
              <TableHead size="compact">{t("table.vehicle")}</TableHead>
              <TableHead size="compact">{t("transformation.recommendation")}</TableHead>
              <TableHead size="compact" className="text-end">
                {t("transformation.distance")}
              </TableHead>
              <TableHead size="compact" className="text-end">
                {t("overview.co2e")}
              </TableHead>
              <TableHead size="compact" className="text-end">
                {t("transformation.fossil")}
              </TableHead>
              <TableHead size="compact" className="text-end">
                {t("transformation.electric")}
              </TableHead>
              <TableHead size="compact" className="text-end">
                {t("overview.perKm")}
              </TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            {analysis.vehicleRows.map((row) => (
              <TableRow key={row.vehicleId} tone="brand" className="h-12">
                <TableCell size="compact" className="font-medium">
                  {vehicleNames.get(row.vehicleId) ?? row.vehicleId}
                </TableCell>
                <TableCell size="compact">
                  <Badge variant={LOOKS[row.recommendation]}>{t(`recommendations.${row.recommendation}`)}</Badge>
                </TableCell>
                <TableCell size="compact" className={figure}>
                  {row.distanceKm > 0 ? `${number(row.distanceKm)} km` : "—"}
                </TableCell>
                <TableCell size="compact" className={figure}>
                  {number(row.estimatedCo2eKg)} kg
                </TableCell>
                <TableCell size="compact" className={figure}>
                  {row.fossilSpendCents > 0 ? money(row.fossilSpendCents) : "—"}
                </TableCell>
                <TableCell size="compact" className={figure}>
                  {row.electricSpendCents > 0 ? money(row.electricSpendCents) : "—"}
                </TableCell>
                <TableCell size="compact" className={figure}>
                  {perKm(row.costPerKmCents)}
                </TableCell>
              </TableRow>
            ))}
          </TableBody>
        </Table>
      </div>
    </>
  );
}
