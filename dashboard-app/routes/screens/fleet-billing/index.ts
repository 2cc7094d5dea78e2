export * from "./fleet-billing-workspace";
