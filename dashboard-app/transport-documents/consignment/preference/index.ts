export * from "./use-consignment-preference";
