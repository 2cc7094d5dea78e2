/*
 * Translates what an order knows of its driver and vehicle into the props of DriverAssignmentCard.
 * Texts are trimmed, and the vehicle record is preferred over the plate and label kept with the
 * driver. Callbacks and permissions pass through untouched.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import type { VehicleReadinessState } from "#app/fleet/vehicle-types";
import { type AssignedVehicle, driverStatusTone } from "#app/orders";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { DriverAssignmentCard, type DriverAssignmentCardProps } from "./driver-assignment-card";
import { relativeTime } from "./relative-time";

export type AssignedDriver = {
  name: string;
  lastSeen?: Timestamp | undefined;
  status: string;
  profilePhotoUrl?: string | undefined;
  vehiclePlate: string;
  vehicleLabel: string;
  phone: string;
};

type OrderAssignmentCardProps = Pick<
  DriverAssignmentCardProps,
  | "onReassign"
  | "canReassign"
  | "onUnassign"
  | "canUnassign"
  | "unassignLockedReason"
  | "onAssignVehicle"
  | "canAssignVehicle"
  | "onOpenDriver"
  | "onOpenVehicle"
  | "favoriteAction"
> & {
  driver: AssignedDriver;
  /**
   * The warning badge appears from the first reassignment on; 0, also the default, shows none.
   */
  reassignmentCount?: number;
  /** What is known of the driver may be out of date. */
  projectionStale?: boolean;
  vehicle?: AssignedVehicle | null;
  /**
   * Not read here: this and the loading flag reach the card with the rest of the props.
   */
  vehicleComplianceState?: VehicleReadinessState | undefined;
  vehicleComplianceLoading?: boolean | undefined;
};

/** The driver of an order as its drawer knows him. */
export function OrderAssignmentCard({
  driver,
  reassignmentCount = 0,
  projectionStale = false,
  vehicle,
  ...actions
}: OrderAssignmentCardProps) {
  const t = useTranslations("orderSheet");
  const tCard = useTranslations("orderSheet.internal.assignment.card");
  const locale = useLocale();
  const name = driver.name.trim();
  // Of drivers whose work is done, or who work for others, nothing is told.
  const statusTone = driver.status.trim() ? driverStatusTone(driver.status, projectionStale) : undefined;
  const plate = driver.vehiclePlate.trim();
  // Uses || so that empty strings fall through as well as missing values: masked plate, licence
  // plate, the driver's plate, then a text saying there is none. It serves only the label for
  // opening the vehicle, which needs a vehicle id.
  const knownPlate = vehicle?.maskedPlate || vehicle?.licensePlate || plate || tCard("vehicle.plateMissing");
  // The vehicle is spread first so that the trimmed plate and the fallbacks win over its own
  // fields. A null or missing vehicle spreads to nothing, which leaves the driver's plate and
  // label.
  return (
    <DriverAssignmentCard
      {...actions}
      driver={{
        name,
        photoUrl: driver.profilePhotoUrl,
        statusTone,
        statusLabel: statusTone && tCard(`status.${statusTone}`),
        statusSuffix:
          driver.lastSeen && `· ${tCard("seen", { ago: relativeTime(timestampDate(driver.lastSeen), locale) })}`,
        vehicle: {
          ...vehicle,
          plate,
          licensePlate: vehicle?.licensePlate || plate,
          label: vehicle?.label || driver.vehicleLabel.trim(),
        },
      }}
      phone={driver.phone}
      openLabel={t("identity.openProfile", { name: name || tCard("unknownDriver") })}
      vehicleOpenLabel={vehicle?.id ? t("identity.openVehicle", { plate: knownPlate }) : undefined}
      footer={
        reassignmentCount > 0 && (
          <Badge variant="warning" className="self-start">
            {tCard("reassignmentsCount", { count: reassignmentCount })}
          </Badge>
        )
      }
    />
  );
}
