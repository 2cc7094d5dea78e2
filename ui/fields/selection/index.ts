export * from "./selection-chip-field";
export * from "./selection-drawer";
