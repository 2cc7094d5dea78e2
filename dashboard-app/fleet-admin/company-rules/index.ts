export * from "./data/use-fleet-company-rules";
