export * from "./use-resolved-fleet-billing-organization";
