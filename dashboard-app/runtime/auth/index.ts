export * from "./auth-client";
export type { AuthReading } from "./auth-reading";
export * from "./auth-recovery-error";
export * from "./auth-state";
export * from "./change-password";
export * from "./dashboard-destination";
export * from "./hosted-auth-urls";
export * from "./phone-challenge";
export * from "./service-tokens";
