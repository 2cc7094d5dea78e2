export * from "./messages";
export * from "./positions";
