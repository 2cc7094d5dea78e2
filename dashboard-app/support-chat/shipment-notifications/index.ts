export * from "./arrival-notice-text";
export * from "./arrival-rule";
export * from "./notification-queries";
