export * from "./data/transport-companies";
export * from "./data/use-favorite-changes";
export * from "./rules/dispatch-choice";
export * from "./rules/transport-company";
