export * from "./classify-client-error";
export * from "./onboarding-status";
export * from "./query-defaults";
