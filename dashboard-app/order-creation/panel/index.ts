export * from "./create-order-panel-content";
