export * from "./option-card";
export * from "./tms-checkout-section";
export * from "./tms-module-list";
export * from "./tms-overage-choice";
export * from "./tms-term-choice";
export * from "./tms-volume-tier-picker";
