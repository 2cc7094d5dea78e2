export * from "./styles";
export * from "./tms-change-preview-drawer";
export * from "./tms-contract-page";
export * from "./tms-labels";
export * from "./tms-payment-method-label";
export * from "./tms-preview-total";
