export * from "./onboarding-phone";
export * from "./organization-fields";
