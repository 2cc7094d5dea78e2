export * from "./data/series-text";
export * from "./data/use-series";
export * from "./rules/clock-time";
export * from "./rules/order-series";
export * from "./rules/series-links";
export * from "./rules/series-rule";
export * from "./rules/weekdays";
