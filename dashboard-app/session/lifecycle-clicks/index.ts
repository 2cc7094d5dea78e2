export * from "./lifecycle-click-tracker";
