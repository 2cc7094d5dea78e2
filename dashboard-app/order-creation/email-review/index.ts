export * from "./email-order-prefill";
export * from "./intake-outcome";
export * from "./intake-windows";
