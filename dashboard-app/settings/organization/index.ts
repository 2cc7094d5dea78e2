export * from "./components/brand-color-input";
export * from "./components/company-details-card";
export * from "./components/organization-section";
