export * from "./members";
export * from "./oauth";
export * from "./portal-slug";
export * from "./roles";
