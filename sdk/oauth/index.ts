export * from "./oauth-error";
export * from "./service-token-cache";
export * from "./service-token-client";
export { decodeTokenClaims, readTokenExpiryMs, readTokenIdentity } from "./token-claims";
