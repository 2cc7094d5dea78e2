export * from "./data/transport-companies";
export * from "./rules/dispatch-choice";
export * from "./rules/transport-company";
