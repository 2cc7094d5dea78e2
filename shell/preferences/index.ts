export * from "./app-route";
export * from "./atomic-file";
export * from "./preferences";
export * from "./preferences-store";
