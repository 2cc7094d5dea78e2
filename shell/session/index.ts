export * from "./session-epoch";
