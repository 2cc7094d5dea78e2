export * from "./components/fleet-help-links";

export * from "./pages/fleet-administration-page";
export type { FleetAdminSection } from "./rules/fleet-admin-sections";
