export * from "./pages/fleet-driver-profile";
