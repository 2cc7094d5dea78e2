export * from "./join-request-state";
