export * from "./ask-ahead";
export * from "./entries";
export * from "./fleet-onboarding";
export * from "./guard-input";
export * from "./membership";
export * from "./workspace-session";
