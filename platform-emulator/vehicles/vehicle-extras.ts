import type { VehicleExtra } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Store } from "../store/store";

/** The services that come with a vehicle type, in German unless English is wanted. */
export function extrasFor({ vehicleExtras }: Store, vehicleTypeId: string, language = ""): VehicleExtra[] {
  return vehicleExtras.list(language.startsWith("en") ? `${vehicleTypeId}/en` : vehicleTypeId);
}
