export * from "./clock-time";
export * from "./order-series";
export * from "./series-day-tone";
export * from "./series-links";
export * from "./series-rule";
export * from "./weekdays";
