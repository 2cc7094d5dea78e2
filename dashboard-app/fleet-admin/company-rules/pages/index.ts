export * from "./fleet-company-rules";
