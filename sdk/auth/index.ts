export * from "./auth-metadata";
export * from "./auth-operation";
export * from "./password-policy";
