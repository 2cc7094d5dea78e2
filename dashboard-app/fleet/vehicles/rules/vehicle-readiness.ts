import type { VehicleReadinessState } from "#app/fleet/vehicle-types";
import type { FleetVehicleCompliance } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { FleetVehicleDispatchEligibility } from "./vehicle-care";

/** How ready a vehicle is, and why. */
export type FleetVehicleReadiness = {
  state: VehicleReadinessState;
  eligibility: FleetVehicleDispatchEligibility | null;
  compliance: FleetVehicleCompliance | null;
};

export function deriveFleetVehicleReadiness({
  eligibility,
  compliance = null,
  failed = false,
}: {
  eligibility: FleetVehicleDispatchEligibility | null;
  compliance?: FleetVehicleCompliance | null;
  failed?: boolean;
}): FleetVehicleReadiness {
  if (failed || !eligibility) return { state: "unknown", eligibility, compliance: null };
  const { eligible, blockingReasons, warningReasons } = eligibility;
  const isBlocked = blockingReasons.length > 0 || !eligible;
  return { state: isBlocked ? "blocked" : warningReasons.length > 0 ? "warning" : "ready", eligibility, compliance };
}

/** A readiness request holds so many vehicles. */
const MAX_READINESS_IDS = 100;

/**
 * The vehicles that each request asks about. The same ones in another order are the same question, and those of a longer
 * list that were there before are not asked about anew.
 */
export function readinessBatches(ids: readonly string[]): string[][] {
  const distinct = [...new Set(ids.map((id) => id.trim()).filter(Boolean))];
  return Array.from({ length: Math.ceil(distinct.length / MAX_READINESS_IDS) }, (_, index) =>
    distinct.slice(index * MAX_READINESS_IDS, (index + 1) * MAX_READINESS_IDS).sort(),
  );
}
