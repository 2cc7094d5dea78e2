// For whoever asks only what a legal form means.

export * from "./company-details";
export * from "./issuer-legal-forms";
