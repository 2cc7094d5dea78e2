export * from "./business-roles";
export * from "./dashboard-host";
export * from "./fleet-roles";
export * from "./members";
export * from "./oauth";
export * from "./permissions";
export * from "./portal-slug";
export * from "./roles";
