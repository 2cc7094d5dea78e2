export * from "./editor-drawer";
export * from "./fleet-operations-save-bar";
export * from "./fleet-tab-header";
export * from "./load-failure";
export * from "./save-failure";
export * from "./use-opened";
