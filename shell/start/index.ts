export * from "./endpoint-config";
export * from "./start-desktop-host";
