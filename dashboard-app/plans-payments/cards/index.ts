export * from "./card-form";
export * from "./card-payment-form";
export * from "./card-provider";
export * from "./stripe-appearance";
