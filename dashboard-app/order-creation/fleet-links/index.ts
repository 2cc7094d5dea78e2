export * from "./fleet-customer-links";
