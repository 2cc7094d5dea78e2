export * from "./calendar-date";
export * from "./date-formats";
export * from "./display-time-zone";
export { platformDate, platformNow } from "./platform-clock";
export * from "./time-window";
export * from "./time-window-labels";
export * from "./use-now";
export * from "./use-today";
export * from "./zoned-time";
