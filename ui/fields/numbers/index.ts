export * from "./money-input";
export * from "./number-input";
export * from "./use-number-text";
export * from "./use-typed-text";
