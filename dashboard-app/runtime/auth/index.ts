export * from "./auth-client";
export * from "./auth-recovery-error";
export * from "./change-password";
export * from "./dashboard-destination";
export * from "./hosted-auth-urls";
export * from "./phone-challenge";
export * from "./service-tokens";
