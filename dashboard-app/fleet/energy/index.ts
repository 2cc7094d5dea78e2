export * from "./pages/fleet-energy-reports";
