export * from "./calendar";
export * from "./date-field";
export * from "./date-time-field";
export * from "./time-input";
export { isCompleteTime, TIME_PATTERN } from "./time-options";
