export * from "./pages/fleet-email-intake";
