export * from "./destination-routes";
export * from "./destinations";
