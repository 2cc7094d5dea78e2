export * from "./files";
export * from "./identifiers";
export * from "./intake-draft";
export * from "./surface-context";
export * from "./threads";
export * from "./tool-outputs";
export * from "./tools";
export * from "./turn-request";
