export * from "./dashboard-runtime-config";
export * from "./feature-switches";
