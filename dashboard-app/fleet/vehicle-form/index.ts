export * from "./components/license-plate-input";
export * from "./components/vehicle-editor-drawer";
export * from "./components/vehicle-form-field";
export * from "./rules/vehicle-equipment";
export type { VehicleFormOutput, VehicleFormSource } from "./rules/vehicle-form";
