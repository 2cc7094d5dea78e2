export * from "./components/fleet-billing-evidence";
