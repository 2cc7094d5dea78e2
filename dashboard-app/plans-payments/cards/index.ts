export * from "./card-form";
export * from "./card-payment-form";
export * from "./card-provider";
export * from "./express-checkout-slot";
export * from "./intent-form";
export * from "./payment-elements";
export * from "./stripe-appearance";
