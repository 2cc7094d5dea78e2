export * from "./components/invite-driver-button";
export * from "./pages/drivers-roster";
