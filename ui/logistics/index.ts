export * from "./none-option-card";
export * from "./order-cancellation-flow";
export * from "./pallet-icon";
export * from "./plan-card";
export * from "./plan-price";
export * from "./route-stop-row";
export * from "./stat-card";
export * from "./stop-pin-confirmation";
export * from "./vehicle-icon";
export * from "./vehicle-option-card";
export * from "./vehicle-option-card-classes";
export * from "./vehicle-option-image";
export {
  VEHICLE_DETAIL_FIELDS,
  type VehicleDetailFields,
  type VehicleTypeLabels,
  type VehicleTypeRecord,
  vehicleIconSource,
} from "./vehicle-type";
export * from "./vehicle-type-card";
export * from "./vehicle-type-details";
export * from "./vehicle-type-picker";
