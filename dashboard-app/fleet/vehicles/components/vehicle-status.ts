import { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";

const { OPERATIONAL, MAINTENANCE, DAMAGED, BLOCKED, INACTIVE } = FleetVehicleStatus;

/** What a fleet can say of its vehicles, the usual state first. */
export const VEHICLE_STATUSES: readonly FleetVehicleStatus[] = [OPERATIONAL, MAINTENANCE, DAMAGED, BLOCKED, INACTIVE];

const KEYS = {
  [FleetVehicleStatus.UNSPECIFIED]: "unknown",
  [OPERATIONAL]: "operational",
  [MAINTENANCE]: "maintenance",
  [DAMAGED]: "damaged",
  [BLOCKED]: "blocked",
  [INACTIVE]: "inactive",
} as const;

export function useVehicleStatusLabel(): (status: FleetVehicleStatus) => string {
  const t = useTranslations("fleetManagement.vehicles.status");
  return (status) => t(KEYS[status] ?? "unknown");
}

/** Green can drive, amber needs somebody, red must not drive. */
export function vehicleStatusTone(status: FleetVehicleStatus): "success" | "warning" | "destructive" | "outline" {
  if (status === OPERATIONAL) return "success";
  if (status === DAMAGED || status === MAINTENANCE) return "warning";
  return status === BLOCKED || status === INACTIVE ? "destructive" : "outline";
}
