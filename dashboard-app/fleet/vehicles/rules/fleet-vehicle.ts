import type { MessageInitShape } from "@bufbuild/protobuf";
import {
  type CreateFleetVehicleRequest,
  type FleetVehiclePatch,
  FleetVehiclePatchSchema,
  FleetVehicleSchema,
  type FleetVehicleStatus,
  VehicleEnergyClass,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { recordReader } from "./record-reader";

/** A vehicle of a fleet. Year, capacity, seats and energy figures of 0 were never given; a payload of 0 kg was. */
export type FleetVehicle = ReturnType<typeof toFleetVehicle>;

export const toFleetVehicle = recordReader(FleetVehicleSchema, {
  emptyIsNull: [
    "year",
    "assignedDriverId",
    "photoUrl",
    "secondaryPhotoUrl",
    "capacityCubicMeters",
    "seatCount",
    "batteryCapacityKwh",
    "usableBatteryPercent",
    "practicalRangeKm",
    "consumptionKwhPer100Km",
    "consumptionLitersPer100Km",
    "chargerConnectorType",
  ],
  absentIsNull: [
    "maxPayloadKg",
    "cargoLengthCm",
    "cargoWidthCm",
    "cargoHeightCm",
    "palletSlots",
    "createdAt",
    "updatedAt",
  ],
});

type OwnFields<Message> = Omit<Message, "$typeName" | "$unknown">;
type OrNull<Fields> = { [Name in keyof Fields]?: Fields[Name] | null };

/** A new vehicle as forms and imports hand it over. What is null was not given. */
export type NewFleetVehicle = OrNull<OwnFields<CreateFleetVehicleRequest>> & { organizationId: string };

export function toCreateRequest(vehicle: NewFleetVehicle): Partial<OwnFields<CreateFleetVehicleRequest>> {
  const given = Object.entries(vehicle).filter(([, value]) => value !== null && value !== undefined);
  return { energyClass: VehicleEnergyClass.UNKNOWN, ...Object.fromEntries(given) };
}

type PatchFields = Omit<OwnFields<FleetVehiclePatch>, "equipmentIds" | "clearedFields" | "status">;

/** Changes to a vehicle. What is not named stays; null takes a value away. */
export type FleetVehicleChanges = OrNull<PatchFields> & {
  status?: FleetVehicleStatus | undefined;
  equipmentIds?: readonly string[] | undefined;
};

export function toVehiclePatch({
  equipmentIds,
  ...changes
}: FleetVehicleChanges): MessageInitShape<typeof FleetVehiclePatchSchema> {
  const named = Object.entries(changes).filter(([, value]) => value !== undefined);
  const patch: Record<string, unknown> = Object.fromEntries(named.filter(([, value]) => value !== null));
  const cleared = named.flatMap(([name, value]) => (value === null ? [name] : []));
  // These two have a value that says "none"; a mere token has nothing to take away.
  const withoutValue = { palletSlots: 0, energyClass: VehicleEnergyClass.UNKNOWN };
  for (const name of cleared) if (name in withoutValue) patch[name] = withoutValue[name as keyof typeof withoutValue];
  const paths = FleetVehiclePatchSchema.fields
    .filter(({ localName }) => cleared.includes(localName) && !(localName in withoutValue))
    .flatMap(({ localName, name }) => (localName.endsWith("UploadToken") ? [] : name));
  if (patch.licensePlate !== undefined) patch.licensePlateCountry ??= "";
  return {
    ...patch,
    ...(equipmentIds && { equipmentIds: { ids: [...equipmentIds] } }),
    ...(paths.length > 0 && { clearedFields: { paths } }),
  };
}
