export * from "./update-controller";
export * from "./update-handlers";
export * from "./update-policy";
export * from "./user-check-outcome";
