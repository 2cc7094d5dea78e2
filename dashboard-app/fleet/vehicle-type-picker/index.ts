/** Whoever opens the picker shows the chosen type in the same way. @public */
export { toVehicleTypeCards, VehicleTypeImage } from "#app/fleet/vehicle-types";
export * from "./vehicle-type-option";
export * from "./vehicle-type-picker-drawer";
export * from "./vehicle-type-picker-triggers";
