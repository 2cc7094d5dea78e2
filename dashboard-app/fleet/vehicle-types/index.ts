export * from "./components/fleet-vehicle-compliance-badge";
export * from "./data/use-vehicle-types";
export * from "./rules/assignment-vehicles";
export * from "./rules/license-plate";
export * from "./rules/vehicle-color";
export * from "./rules/vehicle-field-policy";
export * from "./rules/vehicle-type-card";
