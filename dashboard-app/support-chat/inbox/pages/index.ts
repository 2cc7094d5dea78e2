export * from "./dashboard-inbox";
