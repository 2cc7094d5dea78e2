export * from "./address-issue";
export * from "./validate-onboarding-address";
