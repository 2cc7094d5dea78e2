export * from "./fake-gateway";
export * from "./fake-host";
