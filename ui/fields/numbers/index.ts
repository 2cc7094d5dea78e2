export * from "./money-input";
export * from "./number-input";
