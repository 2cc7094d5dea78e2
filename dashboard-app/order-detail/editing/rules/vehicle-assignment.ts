import { create } from "@bufbuild/protobuf";
import type { FleetVehicle } from "#app/fleet/vehicles";
import { AssignmentKind, type Order, type OrderAssignment, OrderAssignmentSchema } from "#sdk/gen/orders/v1/order_pb";

type AssignedDriver = { driverId?: string | undefined; driverUserId?: string | undefined };

/** The order's assignment once more, with a vehicle. */
export function assignmentWithVehicle(
  { assignment: known, organizationId }: Pick<Order, "assignment" | "organizationId">,
  { driverId = "", driverUserId = "" }: AssignedDriver,
  fleetVehicleId: string,
): OrderAssignment {
  return create(OrderAssignmentSchema, {
    kind: known?.kind || AssignmentKind.FLEET_MEMBER,
    organizationId: known?.organizationId || organizationId,
    memberId: known?.memberId || driverId,
    driverUserId: known?.driverUserId || driverUserId,
    snapshotName: known?.snapshotName,
    snapshotProfilePhotoUrl: known?.snapshotProfilePhotoUrl,
    acknowledgedBy: known?.acknowledgedBy,
    assignedBy: known?.assignedBy,
    fleetVehicleId,
    routeSequence: known?.routeSequence,
    externalAssignee: known?.externalAssignee,
    claimedExternalAssignee: known?.claimedExternalAssignee,
    // Another vehicle changes nothing about what the driver gets.
    agreedPrice: known?.agreedPrice,
  });
}

type NamedVehicle = Pick<FleetVehicle, "licensePlate" | "maskedPlate" | "brandName" | "modelName">;

export const vehiclePlate = ({ licensePlate, maskedPlate }: NamedVehicle): string =>
  licensePlate.trim() || maskedPlate.trim();
export const vehicleModel = ({ brandName, modelName }: NamedVehicle): string =>
  [brandName, modelName]
    .map((text) => text.trim())
    .filter(Boolean)
    .join(" ");

type VehicleFilter = {
  search: string;
  /** The driver by any of his ids; empty for every vehicle. */
  driverIds: readonly (string | undefined)[];
};

/** Plates are found however they are typed: "krt214" is K-RT 214. */
const plain = (text: string) => text.toLowerCase().replace(/[\s-]/g, "");

/** Whether a vehicle can be chosen: one of the driver's, if there is a driver, by its plate and model. */
export function isSelectableVehicle(
  vehicle: NamedVehicle & Pick<FleetVehicle, "assignedDriverId">,
  { search, driverIds }: VehicleFilter,
): boolean {
  const drivers = driverIds.filter(Boolean);
  return (
    (drivers.length === 0 || drivers.includes(vehicle.assignedDriverId ?? "")) &&
    [vehiclePlate(vehicle), vehicleModel(vehicle)].some((text) => plain(text).includes(plain(search)))
  );
}
