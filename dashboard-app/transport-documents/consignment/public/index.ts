export { createConsignmentClient, createConsignmentLinkClient } from "../data/consignment-clients";
export * from "./inspection-page";
export * from "./public-routes";
export * from "./signing-page";
export * from "./verification-page";
