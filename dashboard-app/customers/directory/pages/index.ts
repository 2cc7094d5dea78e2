export * from "./fleet-crm-manager";
