export * from "./missing-fields";
export * from "./route-kind";
