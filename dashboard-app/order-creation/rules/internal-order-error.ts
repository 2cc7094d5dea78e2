export type InternalOrderCreateErrorCode =
  | "missing_vehicle_type"
  | "missing_pickup_coordinates"
  | "missing_dropoff_coordinates"
  | "cash_collection_requires_price"
  | "external_driver_account_required"
  | "external_driver_name_required"
  | "external_driver_contact_required";

/** What a fleet's own order still lacks before it can be sent. */
export class InternalOrderCreateValidationError extends Error {
  override readonly name = "InternalOrderCreateValidationError";
  constructor(readonly code: InternalOrderCreateErrorCode) {
    super(code);
  }
}
