export * from "./components/address-fields";
export * from "./components/billing-address-editor";
export * from "./pages/business-onboarding-page";
export * from "./pages/email-verified-page";
export * from "./pages/personal-onboarding-page";
export * from "./rules/billing-address";
export * from "./rules/new-organization";
export * from "./rules/organization-slug";
