export * from "./badge";
export * from "./badge-dot";
export * from "./native-handlers";
export * from "./navigation-relay";
export * from "./notifications";
