export * from "./data/fleet-billing-hooks";
export * from "./rules/tms-paths";
export * from "./rules/tms-price-list";
