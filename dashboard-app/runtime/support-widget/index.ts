export * from "./widget-bus";
