export * from "./pages/fleet-onboarding-page";
export { fleetOnboardingSearch } from "./rules/setup-steps";
