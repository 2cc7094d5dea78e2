export * from "./application-menu";
export * from "./launcher-items";
export * from "./update-item";
