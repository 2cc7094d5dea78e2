export * from "./components/billing-details-dialog";
export * from "./components/billing-details-summary";
export * from "./rules/billing-details";
