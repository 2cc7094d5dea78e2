export * from "./fleet-platform-features-settings";
export * from "./use-fleet-platform-features";
