export * from "./fleet-subscription-hooks";
export * from "./fleet-subscription-plans";
export * from "./plans-return-url";
export * from "./use-fleet-checkout-return";
