export * from "./consignment-link-service";
export * from "./consignment-service";
export * from "./stop-signatures";
export * from "./wallet-routes";
