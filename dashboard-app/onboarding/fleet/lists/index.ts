export * from "./fleet-setup-lists-card";
