export * from "./components/customer-tax-document-archive-section";
export * from "./components/supplier-tax-document-archive-section";
export * from "./data/tax-documents";
export * from "./rules/customer-tax-document";
