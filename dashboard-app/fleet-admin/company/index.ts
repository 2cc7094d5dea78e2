export * from "./data/business-profile-client";
export * from "./data/use-fleet-legal-form";
export * from "./rules/business-profile";
export * from "./rules/legal-forms";
export * from "./rules/registration-documents";
export * from "./rules/sample-documents";
