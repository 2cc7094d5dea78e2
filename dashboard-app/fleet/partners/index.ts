export * from "./use-fleet-crm";
