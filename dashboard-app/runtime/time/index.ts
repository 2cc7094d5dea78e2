export * from "./calendar-date";
export * from "./display-time-zone";
export * from "./time-window";
export * from "./time-window-labels";
export * from "./zoned-time";
