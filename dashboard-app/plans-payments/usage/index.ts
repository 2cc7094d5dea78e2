export * from "./fleet-tms-usage-section";
