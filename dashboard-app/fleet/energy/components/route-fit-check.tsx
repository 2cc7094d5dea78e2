/*
 * Tells whether a chosen vehicle can drive a distance on electricity. Each render makes an
 * estimate from the vehicle's receipts and also asks the platform for its readiness; the
 * platform's answer wins when the vehicle is known to charge and the answer is conclusive. The
 * badge, text and figures below then all come from that one result.
 */
import { useState } from "react";
import { useFleetVehicleRouteReadiness } from "#app/fleet/vehicles";
import { useTranslations } from "#ui/environment";
import { NumberInput, SelectField } from "#ui/fields";
import { Badge, type BadgeProps } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import type { FleetEnergyAnalysis } from "../rules/energy-analysis";
import { estimateRouteFit, type RouteFitStatus, toRouteFit } from "../rules/route-fit";
import { useEnergyFormats } from "./use-energy-formats";

/**
 * Typed as a Record over the statuses, so a new status does not compile until it has a colour.
 */
const LOOKS: Record<RouteFitStatus, BadgeProps["variant"]> = {
  unknown: "secondary",
  fit: "success",
  risky: "warning",
  high_risk: "destructive",
};

/**
 * Stands in for a chosen vehicle that has no row in the analysis. The estimate can thus tell it
 * from the case where no vehicle is chosen, which passes undefined.
 */
const NO_RECEIPTS = { electricKwh: 0, distanceKm: 0 };

type RouteFitCheckProps = {
  organizationId: string | null;
  analysis: FleetEnergyAnalysis;
  /** The fleet's vehicles by id, with how people call them. */
  vehicleNames: ReadonlyMap<string, string>;
};

/** Whether a vehicle can drive a route electrically. */
export function RouteFitCheck({ organizationId, analysis, vehicleNames }: RouteFitCheckProps) {
  const t = useTranslations("fleetEnergy");
  const { number } = useEnergyFormats();
  const [vehicleId, setVehicleId] = useState("");
  // Null means that no distance is entered. The readiness hook receives the null itself, while the
  // estimate receives 0.
  const [routeKm, setRouteKm] = useState<number | null>(null);
  const readiness = useFleetVehicleRouteReadiness(organizationId, vehicleId, routeKm);
  const row =
    analysis.vehicleRows.find((entry) => entry.vehicleId === vehicleId) ?? (vehicleId ? NO_RECEIPTS : undefined);
  const estimate = estimateRouteFit(row, routeKm ?? 0);
  // The platform also answers for vehicles that burn fuel: only its estimate or a receipt tells that one charges.
  const isElectric = (readiness?.estimatedEnergyKwh ?? 0) > 0 || (row?.electricKwh ?? 0) > 0;
  // With 0 kWh estimated by the platform and 0 kWh on receipts, its answer is set aside. With 42
  // kWh estimated, it is used even if the vehicle has no receipts.
  const known = readiness && isElectric ? toRouteFit(readiness) : undefined;
  // An unknown status counts as no answer, so the estimate from receipts also shows while the
  // platform's reply is outstanding.
  const fit = known && known.status !== "unknown" ? known : estimate;
  return (
    <AdministrationSurface className="flex flex-col gap-6">
      <div className="grid gap-4 @xl:grid-cols-2">
        <SelectField
          id="energy-route-vehicle"
          size="sm"
          label={t("readiness.vehicle")}
          placeholder={t("readiness.chooseVehicle")}
          value={vehicleId}
          options={[...vehicleNames].map(([value, label]) => ({ value, label }))}
          onValueChange={setVehicleId}
        />
        <NumberInput
          size="sm"
          label={t("readiness.distance")}
          unit="km"
          min={0}
          max={2000}
          value={routeKm}
          onValueChange={setRouteKm}
        />
      </div>
      <div role="status" className="flex flex-col gap-2 rounded-xl bg-trovela-surface p-5">
        <Badge variant={LOOKS[fit.status]} className="self-start">
          {t(fit.labelKey)}
        </Badge>
        <p className="text-sm">{fit.detail ?? t(fit.detailKey)}</p>
        {fit.estimatedKwh !== null && fit.reserveKm !== null && (
          <p className="text-sm text-trovela-grey tabular-nums">
            {t("readiness.estimate", { kwh: number(fit.estimatedKwh, 1), km: number(fit.reserveKm) })}
          </p>
        )}
      </div>
    </AdministrationSurface>
  );
}
