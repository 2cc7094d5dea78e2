export * from "./payment-badges";
export * from "./payment-brand-icon";
