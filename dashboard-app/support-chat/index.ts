export * from "./state/widget-bus";
