export * from "./payment-choice";
export * from "./tms-company-summary";
export * from "./tms-payment-choice-card";
export * from "./tms-payment-choice-group";
export * from "./tms-payment-method-sheet";
export * from "./tms-payment-section";
export * from "./use-card-setup-redirect-result";
export * from "./use-fleet-business-profile";
