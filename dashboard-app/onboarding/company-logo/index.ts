export * from "./company-logo-input";
