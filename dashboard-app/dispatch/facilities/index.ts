export * from "./data/use-facility-operations";
