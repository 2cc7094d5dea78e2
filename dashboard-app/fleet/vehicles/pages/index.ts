export * from "./fleet-vehicles-manager";
