export * from "./capture-with-verification-sdk";
export * from "./verification-capture-host";
