export * from "./dashboard-host";
export * from "./external-handler";
export * from "./external-url";
