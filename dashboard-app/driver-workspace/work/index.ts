export * from "./components/driver-order-execution";
export * from "./components/driver-order-workspace";
export * from "./components/driver-tour-sheet";
export * from "./components/driver-tours";
export * from "./components/swipe-confirm-button";
export * from "./rules/driver-execution";
export * from "./rules/driver-tour-status";
export * from "./rules/stop-clock";
