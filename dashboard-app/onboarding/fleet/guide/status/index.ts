export * from "./getting-started";
export * from "./use-fleet-setup-guide-status";
