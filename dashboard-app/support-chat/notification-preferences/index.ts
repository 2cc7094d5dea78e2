export * from "./record-lifecycle-click";
