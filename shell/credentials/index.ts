export * from "./credential-fetch";
export * from "./credential-network";
export * from "./open-credential-network";
export * from "./session-request";
