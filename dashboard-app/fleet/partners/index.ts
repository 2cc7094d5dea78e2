export * from "./crm-account-picker";
export * from "./customer-choice";
export * from "./use-crm-account-search";
export * from "./use-fleet-crm";
