export * from "./components/driver-order-execution";
export * from "./components/driver-order-workspace";
export * from "./components/swipe-confirm-button";
export * from "./rules/driver-execution";
export * from "./rules/stop-clock";
