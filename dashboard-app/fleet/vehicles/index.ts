export { VehicleCombobox } from "./components/vehicle-combobox";
export {
  bulkImportFleetVehicles,
  type ProposedModel,
  proposeModel,
  type VehicleImport,
  vehicleDeletion,
} from "./data/fleet-vehicle-client";
export * from "./data/use-fleet-item-catalog";
export * from "./data/use-fleet-vehicle-operations";
export * from "./data/use-fleet-vehicles";
export * from "./data/use-vehicle-import";
export type { FleetVehicle } from "./rules/fleet-vehicle";
export { toFleetVehicle } from "./rules/fleet-vehicle";
export { type PlainRecord, recordReader } from "./rules/record-reader";
export type { FleetVehicleDispatchEligibility, FleetVehicleRouteReadiness } from "./rules/vehicle-care";
export { plateLabel, vehicleLabel } from "./rules/vehicle-label";
export type { FleetVehicleReadiness } from "./rules/vehicle-readiness";
