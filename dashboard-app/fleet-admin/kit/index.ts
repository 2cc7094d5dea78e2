export * from "./editor-drawer";
export * from "./load-failure";
export * from "./save-failure";
export * from "./use-opened";
