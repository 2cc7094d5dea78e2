export * from "./pages/carrier-cost-profiles-manager";
