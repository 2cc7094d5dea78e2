export * from "./use-facility-operations";
