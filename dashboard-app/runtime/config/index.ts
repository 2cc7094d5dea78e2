export * from "./check-runtime-config";
export * from "./dashboard-runtime-config";
export * from "./feature-switches";
