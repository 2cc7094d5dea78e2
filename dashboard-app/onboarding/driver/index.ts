export * from "./data/driver-onboarding-client";
export * from "./data/use-driver-onboarding-draft-query";
export * from "./pages/driver-onboarding-page";
export * from "./rules/driver-onboarding-draft";
export * from "./rules/driver-onboarding-progress";
export * from "./rules/driver-onboarding-session";
export * from "./rules/driver-payout-setup";
export * from "./rules/driver-workspace-query-keys";
