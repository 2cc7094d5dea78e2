export * from "./components/cloud4log-connection-card";
export * from "./components/cloud4log-order-panel";
