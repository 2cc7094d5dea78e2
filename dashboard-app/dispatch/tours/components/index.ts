export * from "./route-optimization-upsell";
export * from "./tour-driver-hours";
export * from "./tour-order-picker";

export * from "./tour-route";
export * from "./tour-sheet";
export * from "./tour-stage-bar";
export * from "./tour-unavailable";
