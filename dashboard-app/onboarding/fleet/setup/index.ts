export * from "./pages/fleet-onboarding-page";
