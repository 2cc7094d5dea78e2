export * from "./classify-client-error";
export * from "./error-reason";
export * from "./fleet-getting-started-query-key";
export * from "./has-failed-to-load";
export * from "./onboarding-status";
export * from "./query-defaults";
export * from "./send-change";
export * from "./use-further-pages";
