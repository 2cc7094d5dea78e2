export * from "./fleet-record";
