export * from "./pages/fleet-services-catalog";
