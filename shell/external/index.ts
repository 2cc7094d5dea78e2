export * from "./external-handler";
export * from "./external-url";
