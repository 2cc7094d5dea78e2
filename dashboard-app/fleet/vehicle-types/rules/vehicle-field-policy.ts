import { VehicleDetailField as Field, type VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";

const FIELDS = {
  catalogIdentity: Field.BRAND_MODEL,
  year: Field.YEAR,
  color: Field.COLOR,
  licensePlate: Field.LICENSE_PLATE,
  capacityCubicMeters: Field.CAPACITY_CUBIC_METERS,
  seatCount: Field.SEAT_COUNT,
  maxPayloadKg: Field.MAX_PAYLOAD_KG,
  cargoLengthCm: Field.CARGO_LENGTH_CM,
  cargoWidthCm: Field.CARGO_WIDTH_CM,
  cargoHeightCm: Field.CARGO_HEIGHT_CM,
} as const;

/** Which details a vehicle of some type has at all. Pallet slots go with the cargo length. */
export type VehicleFieldPolicy = Record<keyof typeof FIELDS, boolean>;

/** Every detail applies while a type says nothing. */
export function vehicleFieldPolicy(
  type: Pick<VehicleType, "inventoryFieldPolicy"> | null | undefined,
): VehicleFieldPolicy {
  const applicable = type?.inventoryFieldPolicy?.applicableFields;
  return Object.fromEntries(
    Object.entries(FIELDS).map(([name, field]) => [name, applicable?.includes(field) ?? true]),
  ) as VehicleFieldPolicy;
}
