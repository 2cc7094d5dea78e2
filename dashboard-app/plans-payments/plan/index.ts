export * from "./fleet-plan-section";
