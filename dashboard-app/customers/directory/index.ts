export * from "./data/use-crm-record-submit";
export * from "./data/use-fleet-crm";
export * from "./rules/crm-records";
export * from "./rules/crm-utils";
