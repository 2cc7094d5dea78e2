export * from "./data/tax-profile-client";
export * from "./data/use-organization-tax-profile";
export * from "./rules/small-business-notice";
export * from "./rules/tax-profile";
export * from "./rules/tax-profile-form";
