export { useCustomerShortName } from "./crm-directory";
export * from "./crm-party-field";
export * from "./save-stop-button";
