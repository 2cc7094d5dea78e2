/*
 * Prepares changes to a vehicle and files the result. applyPatch only alters the draft it is
 * given; nothing is stored until saveVehicle runs, which also renews the values derived from other
 * fields.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { type FleetVehicle, type FleetVehiclePatch, FleetVehicleSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { fieldsOf } from "../store/fields-of";
import { maskPlate } from "./plate-mask";
import { storedFile } from "./vehicle-files";

/** Files a vehicle with the names of its maker and model. */
export function saveVehicle({ store, clock }: Backend, vehicle: FleetVehicle): FleetVehicle {
  // Names follow the ids at each save; an id the store does not know leaves the name as it is.
  vehicle.brandName = store.vehicleBrands.get(vehicle.brandId)?.name ?? vehicle.brandName;
  vehicle.modelName = store.vehicleModels.get(vehicle.modelId)?.name ?? vehicle.modelName;
  vehicle.photoUrl = storedFile(vehicle.photoUrl);
  vehicle.secondaryPhotoUrl = storedFile(vehicle.secondaryPhotoUrl);
  // Derived from the plate at each save, so the two cannot drift apart: K-RT 907 becomes K-•• 07.
  vehicle.maskedPlate = maskPlate(vehicle.licensePlate);
  vehicle.updatedAt = timestampFromDate(clock.now());
  return store.fleetVehicles.put(vehicle.id, vehicle, vehicle.organizationId);
}

const camelCase = (path: string) => path.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase());

/** Takes over what is set, and empties what is named as cleared. */
export function applyPatch(draft: FleetVehicle, patch: FleetVehiclePatch): void {
  const {
    equipmentIds,
    clearedFields,
    photoUploadToken: _photo,
    secondaryPhotoUploadToken: _second,
    ...fields
  } = fieldsOf(patch);
  const empty = fieldsOf(create(FleetVehicleSchema)) as Record<string, unknown>;
  // Clearing comes before setting, so a field that is both cleared and sent ends with the sent
  // value. A path such as license_plate is turned into licensePlate and gets the value of a new,
  // empty vehicle.
  for (const path of clearedFields?.paths ?? []) Object.assign(draft, { [camelCase(path)]: empty[camelCase(path)] });
  Object.assign(draft, Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)));
  // The list comes in a wrapper: a missing one changes nothing, an empty one removes all
  // equipment.
  if (equipmentIds) draft.equipmentIds = equipmentIds.ids;
}
