export * from "./auth-handlers";
export * from "./create-desktop-auth-service";
export * from "./desktop-auth-service";
export * from "./session-changes";
export { findAuthCallbackLink, parseAuthCallbackLink } from "./sign-in/callback-link";
export * from "./storage-identity";
