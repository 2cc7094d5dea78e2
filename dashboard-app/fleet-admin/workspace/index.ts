export * from "./components/fleet-help-links";
export * from "./components/fleet-tab-header";
export * from "./data/fleet-getting-started-query-key";
export * from "./pages/fleet-administration-page";
export type { FleetAdminSection } from "./rules/fleet-admin-sections";
