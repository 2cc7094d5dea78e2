export * from "./arrival-notice-text";
export * from "./arrival-rule";
export * from "./notification-queries";
export * from "./stop-arrival-notice-field";
export * from "./use-notice-plan-text";
export * from "./use-shipment-notification-visibility";
export * from "./use-stop-arrival-notices";
