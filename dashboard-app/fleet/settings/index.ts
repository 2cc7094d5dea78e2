export * from "./data/update-fleet-platform-features";
export * from "./data/use-fleet-platform-features-enabled";
export * from "./data/use-fleet-settings";
export * from "./rules/fleet-profile";
export * from "./rules/fleet-settings";
export * from "./rules/order-party-labels";
