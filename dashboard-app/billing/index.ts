export * from "./data/organization-billing-config";
export * from "./rules/organization-billing-config";
