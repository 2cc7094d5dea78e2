export * from "./onboarding-frame";
export * from "./onboarding-profile-menu";
export * from "./onboarding-switch-workspace-button";
