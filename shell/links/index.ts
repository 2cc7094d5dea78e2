export * from "./deep-link";
