export * from "./help-source";
export * from "./help-views";
