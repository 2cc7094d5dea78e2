// For whoever asks only what a legal form means.
export * from "../rules/issuer-legal-forms";
