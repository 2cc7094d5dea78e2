export * from "./claim-link-page";
export * from "./fleet-customer-claim";
export * from "./use-fleet-customer-claim";
