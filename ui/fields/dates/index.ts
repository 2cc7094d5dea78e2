export * from "./calendar";
export * from "./date-field";
export * from "./date-time-field";
export * from "./time-input";
/** For forms that check a time themselves. @public */
export { TIME_PATTERN } from "./time-options";
