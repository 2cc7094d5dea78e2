export * from "./mount-dashboard";
