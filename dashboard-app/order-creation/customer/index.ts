export { useCustomerShortName } from "./crm-directory";
export * from "./crm-party-field";
export * from "./crm-suggestion-list";
export * from "./save-stop-button";
