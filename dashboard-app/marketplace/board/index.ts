export * from "./pages/fleet-platform-workspace";
