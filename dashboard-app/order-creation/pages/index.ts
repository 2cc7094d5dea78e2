export * from "./create-order-panel-content";
export * from "./place-order-page";
