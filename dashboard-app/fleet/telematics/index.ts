export * from "./pages/fleet-telematics-settings";
