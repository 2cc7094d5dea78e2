export * from "./data/use-crm-record-submit";

export * from "./rules/crm-records";
export * from "./rules/crm-utils";
