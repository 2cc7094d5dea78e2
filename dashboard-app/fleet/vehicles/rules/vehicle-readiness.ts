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
export const MAX_READINESS_IDS = 100;

/** The vehicles that are asked about. The same ones in another order are the same question. */
export function readinessIds(ids: readonly string[]): string[] {
  return [...new Set(ids.map((id) => id.trim()).filter(Boolean))].sort();
}
